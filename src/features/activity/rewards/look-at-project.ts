import type { PageArgs } from '@/core/pages'
import { stack, type Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'

const BROWSE_SECONDS = 30

let last: Layer | undefined

/** Opens a project to be looked at. `looked` answers whether that went to its end; the page stays open then, until the next one takes its place. */
export function lookAtProject(jobId: string, browseSeconds: number | null, sourceDetail?: Record<string, unknown>) {
  let complete!: () => void
  const completed = new Promise<boolean>(resolve => { complete = () => resolve(true) })
  const args: PageArgs['/job/detail'] = {
    jobId, source: 'activity', source_name: '活动赚钱任务', ...sourceDetail && { sourceDetail },
    fromActivityBrowse: true, browseSeconds: browseSeconds ?? BROWSE_SECONDS, onBrowseComplete: complete,
  }
  const page = last = last && stack.top === last ? stack.replaceTop('/job/detail', args) : stack.open('/job/detail', args)
  return { page, looked: Promise.race([completed, page.result.then(() => false)]) }
}

/** For whoever still stands there at its end, while what the look has earned waits on a card or page under it. */
export function tellToReturn(text = '浏览完成，返回即可领取') {
  if (stack.route === '/job/detail') ToastUtil.show(text)
}
