import { stack } from '@/core/stack'
import { fetchCode } from '@/core/ui/layers/fetch-code'
import { lazily } from '@/core/utils/lazily'

const loadSheet = lazily(() => import('./ProjectContactsSheet.vue'))

/** Where a merchant looks after the ways to reach them about a project. Ends when they leave it. */
export async function showProjectContactsSheet({ id }: { id: string }) {
  const code = await fetchCode(loadSheet())
  if (code) await stack.show('sheet', code.default, { projectId: id }).result
}
