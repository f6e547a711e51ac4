import { stack } from '@/core/stack'

/** Closes everything and shows the user's main frame. */
export function goToMain({ fromLogout = false } = {}) {
  return stack.replaceAll('/main', { fromLogout })
}
