/*
 * Earns the coins for looking at a project: it fetches a short feed, opens the first project in it
 * and, once that was looked at to the end, has `TaskEvents` claim the payment. The steps up to the
 * claim run inside `events.earn`, and `page` is kept outside it so that the page can be closed
 * after the coins were shown.
 */
import { locator } from '@/core/locator'
import type { Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { projectsOf } from '@/features/projects/feed-item'
import { ProjectFeed } from '@/features/projects/project-feed'
import { whileHere } from '@/services/account/presence'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { RemoteAppConfig } from '@/services/config/remote-app-config'
import { lookAtProject } from '../rewards/look-at-project'
import { TaskEvents } from '../rewards/task-events'
import type { Task } from './task'

const taskCode = 'BROWSE_PROJECT'

/** Opens the hottest project. When it was looked at to the end, the back end is asked for the coins, and the page has served. */
export async function browseProject({ browseSeconds }: Task) {
  const events = locator.put(TaskEvents)
  let page: Layer | undefined
  const amount = await events.earn(taskCode, async () => {
    const { projectId, request } = await whileHere(hottestProject())
    // An empty feed has no first project. Returning nothing here means no claim is made.
    if (!projectId) return void ToastUtil.error('获取项目失败')
    page = await lookAtProject(projectId, browseSeconds, request)
    return page && events.payFor(taskCode, JSON.stringify({ projectId }))
  })
  // No number means nothing was settled, and a page that is open stays open. With 0 there are no
  // coins to show, but the page still closes.
  if (typeof amount !== 'number') return
  if (amount) await events.show({ amount })
  page?.close()
}

async function hottestProject() {
  // Without such a tab the feed is asked for with neither category nor score limit.
  const tab = RemoteAppConfig.menuItems(locator.get(DeviceConfigService).config, 'home_tab').find(({ identifier }) => identifier === 'home_hot')
  const feed = new ProjectFeed({ categoryId: tab?.id, maxScore: tab?.maxScore, extra: { size: 3, extraParams: { activityTaskViewProject: 'true' } } })
  await feed.refresh()
  return { projectId: projectsOf(feed.items)[0]?.id, request: feed.lastRequestParams }
}
