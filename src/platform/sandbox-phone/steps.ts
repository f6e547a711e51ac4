/*
 * Grants access without asking, and gets the step count from the sandbox.
 */
import type { Steps } from '../phone/steps'
import { sandbox } from './sandbox-line'

export const steps: Steps = {
  requestAccess: async () => ({ authorized: true, permanentlyDenied: false }),
  total: () => sandbox.ask<number>('steps'),
}
