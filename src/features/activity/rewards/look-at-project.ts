import { stack } from '@/core/stack'

const BROWSE_SECONDS = 30

/** Opens a project to be looked at. `looked` answers whether that went to its end; the page stays open then. */
export function lookAtProject(jobId: string, browseSeconds: number | null, sourceDetail?: Record<string, unknown>) {
  let complete!: () => void
  const completed = new Promise<boolean>(resolve => { complete = () => resolve(true) })
  const page = stack.open('/job/detail', {
    jobId, source: 'activity', source_name: '活动赚钱任务', ...sourceDetail && { sourceDetail },
    fromActivityBrowse: true, browseSeconds: browseSeconds ?? BROWSE_SECONDS, onBrowseComplete: complete,
  })
  return { page, looked: Promise.race([completed, page.result.then(() => false)]) }
}
