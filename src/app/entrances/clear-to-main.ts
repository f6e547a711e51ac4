import type { Identity } from '@/core/net/session'
import { stack } from '@/core/stack'
import { mayLeaveForms } from '@/core/ui/forms/guard-form'

/** Leaves nothing open but the main page of the side that is in use. Answers whether the person lets go of what they have written. */
export async function clearToMain(side: Identity): Promise<boolean> {
  const main = side === 'merchant' ? '/merchant/main' : '/main'
  if (stack.route === main) return true
  const mayLeave = await mayLeaveForms()
  if (mayLeave) stack.replaceAll(main)
  return mayLeave
}
