/*
 * Sends events and sign-ins to the sandbox without waiting, so that a failed report never reaches
 * the app, and hands the install parameters that the sandbox tells to `onInstall`.
 */
import type { Analytics, InstallParameters } from '../sdks/analytics'
import { sandbox } from './sandbox-line'

/** The sandbox's control page lists the events. */
const report = (name: string, parameters: object = {}) => void sandbox.ask('event', { name, parameters }).catch(() => {})

export const analytics: Analytics = {
  async init() {},
  event: report,
  profileSignIn: userId => report('(登录)', { userId }),
  profileSignOff: () => report('(退出登录)'),
  async startLinkService(_appKey, _channel, { onInstall }) {
    sandbox.told<InstallParameters>('install').listen(onInstall)
    return true
  },
}
