import { locator } from '@/core/locator'
import { lazily } from '@/core/utils/lazily'
import { MainController } from '@/features/main/main-controller'
import { whenIdle } from '@/platform/later'

const loadTaskCenter = lazily(() => import('../rewards/task-center-service'))

/** The tab opens with its figures. */
export async function startTaskCenter() {
  if (!locator.get(MainController).tabs.includes('activity')) return
  await whenIdle()
  try {
    locator.put((await loadTaskCenter()).TaskCenterService)
  } catch {
    // The tab fetches it itself.
  }
}
