import { stack } from '@/core/stack'
import { pause } from '@/platform/later'

const PATIENCE = 10_000
const LOOKS_AGAIN = 100

/** Comes when the page after the welcome picture shows all that it was opened for, whichever it is, or when that takes too long. */
export async function firstScreen() {
  const start = performance.now()
  const stands = () => stack.route !== '/splash' && stack.page?.settled && !document.querySelector('.loading')
  while (!stands() && performance.now() - start < PATIENCE) await pause(LOOKS_AGAIN)
}
