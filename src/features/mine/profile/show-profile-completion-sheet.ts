import { stack } from '@/core/stack'
import { lazily } from '@/core/utils/lazily'
import { shareRunning } from '@/core/utils/share-running'

const loadSheet = lazily(() => import('./ProfileCompletionSheet.vue'))

/** Asks for what a project wants to know of its applicants. Answers whether the person has saved it. */
export const showProfileCompletionSheet = shareRunning(async () => {
  const { default: ProfileCompletionSheet } = await loadSheet()
  return await stack.show<boolean>('sheet', ProfileCompletionSheet).result === true
})
