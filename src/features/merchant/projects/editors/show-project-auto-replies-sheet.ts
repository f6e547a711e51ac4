import { stack } from '@/core/stack'
import { fetchCode } from '@/core/ui/layers/fetch-code'
import { lazily } from '@/core/utils/lazily'

const loadSheet = lazily(() => import('./ProjectAutoRepliesSheet.vue'))

/** Where a merchant looks after what applicants to a project read at once. */
export async function showProjectAutoRepliesSheet(projectId: string) {
  const code = await fetchCode(loadSheet())
  if (code) stack.show('sheet', code.default, { projectId })
}
