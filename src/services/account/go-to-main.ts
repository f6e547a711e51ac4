import { stack } from '@/core/stack'

/** Closes everything and shows the user's main frame: its home tab, or after a logout the tab that was open. */
export function goToMain({ fromLogout = false } = {}) {
  return stack.replaceAll('/main', { fromLogout })
}
