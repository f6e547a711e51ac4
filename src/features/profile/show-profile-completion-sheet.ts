import { stack } from '@/core/stack'
import { fetchCode } from '@/core/ui/layers/fetch-code'
import { lazily } from '@/core/utils/lazily'

const loadSheet = lazily(() => import('./ProfileCompletionSheet.vue'))

/** Asks for what a project wants to know of its applicants. Answers whether the person has saved it. */
export async function showProfileCompletionSheet() {
  const code = await fetchCode(loadSheet())
  return code !== undefined && await stack.show<boolean>('sheet', code.default).result === true
}
