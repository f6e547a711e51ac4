import type { PlainPageName } from '@/core/pages'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { visit } from '@/services/account/visit'
import { openTask } from './open-task'
import { isDone, type DailyTask } from './task'

/** The pages that a task may lead to. A server names them: what starts the app anew, logs somebody in or deletes an account is none of its business. */
const pages: readonly PlainPageName[] = [
  '/activity/withdraw', '/activity/taskCenter', '/activity/redPacketRain', '/job/search', '/job/today',
  '/mine/profile', '/mine/favorite', '/mine/apply', '/mine/contactMe', '/mine/myOrder', '/mine/settings', '/mine/about', '/help',
]

/** Does what a tap on a tile asks for. */
export async function openTile(task: DailyTask) {
  if (isDone(task)) return ToastUtil.show('任务已完成')
  if (await openTask(task, 'activity')) return
  const page = pages.find(name => name === task.pageRoute)
  if (page) await visit(page)
}
