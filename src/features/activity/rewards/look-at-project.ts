import type { PageArgs } from '@/core/pages'
import { stack, type Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'

const BROWSE_SECONDS = 30

let last: Layer | undefined

/** Opens a project to be looked at, and answers its page once that went to its end. It stays open then, until the next one takes its place. */
export async function lookAtProject(jobId: string, browseSeconds: number | null, sourceDetail?: Record<string, unknown>): Promise<Layer | undefined> {
  let complete!: () => void
  const completed = new Promise<boolean>(resolve => { complete = () => resolve(true) })
  const args: PageArgs['/job/detail'] = {
    jobId, source: 'activity', source_name: '活动赚钱任务', ...sourceDetail && { sourceDetail },
    fromActivityBrowse: true, browseSeconds: browseSeconds ?? BROWSE_SECONDS, onBrowseComplete: complete,
  }
  const page = last = last && stack.top === last ? stack.replaceTop('/job/detail', args) : stack.open('/job/detail', args)
  return await Promise.race([completed, page.result.then(() => false)]) ? page : undefined
}

/** The page on top, or the one under a project that is looked at: whoever goes back from there hasn't gone elsewhere. */
export const pageUnderLook = () => stack.layers.findLast(layer => layer.kind === 'page' && layer !== last)

/** For whoever still stands there at its end, while what the look has earned waits on a card or page under it. */
export function tellToReturn(text = '浏览完成，返回即可领取') {
  if (stack.route === '/job/detail') ToastUtil.show(text)
}
