/*
 * Checks that a list whose entries can't be parsed reports a failure instead of looking empty,
 * which would tell users that they have no orders or complaints. Each case starts the app on the
 * right side, replaces one server answer with malformed data, then opens the list's controller and
 * waits for its state.
 */
import { afterAll, expect, test } from 'vitest'
import type { Controller } from '@/core/controller'
import { locator, type ControllerType } from '@/core/locator'
import type { PagedList } from '@/core/paged-list'
import { stack } from '@/core/stack'
import { ComplaintListController } from '@/features/complaints/complaint-list-controller'
import { BlockedListController } from '@/features/im/blocked/blocked-list-controller'
import { NoticeListController } from '@/features/im/notices/notice-list-controller'
import { ProjectCandidatesController } from '@/features/merchant/candidates/project-candidates-controller'
import { MerchantMainController } from '@/features/merchant/merchant-main-controller'
import { ProjectsController } from '@/features/merchant/projects/projects-controller'
import { ContactMeController } from '@/features/mine/contacts/contact-list-controller'
import { FavoriteListController } from '@/features/mine/favorites/favorite-list-controller'
import { MyOrderController } from '@/features/mine/orders/my-order-controller'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import { startMerchant } from '@/testing/start-merchant'

afterAll(stopServers)

/**
 * The least that the lists share, so that one test body can serve them all.
 */
type ListController = Controller & { list: PagedList<{ id: string }, any> }

// A bare 7 stands where an object is expected, at the depth where each list keeps its entries:
// favourites are spoiled in `project`, notices inside `page`. The complaint controller appears
// twice, because its path depends on the side.
test.each<[string, ControllerType<ListController>, path: string, data: Record<string, unknown>]>([
  ['orders', MyOrderController, '/pay/orders', { items: [7] }],
  ['contacts', ContactMeController, '/apply/contact-me', { items: [7] }],
  ['favourites', FavoriteListController, '/favorite/list', { records: [{ project: 7 }] }],
  ['complaints', ComplaintListController, '/complaint/list', { items: [7], total: 1 }],
  ['notices', NoticeListController, '/notice/list', { page: { items: [7] } }],
  ['blocked people', BlockedListController, '/blacklist/list', { records: [7] }],
  ['complaints about a merchant', ComplaintListController, '/merchant/complaint/list', { records: [7], total: 1 }],
  ['a merchant\'s projects', ProjectsController, '/merchant/project/list', { records: [7] }],
  ['applicants', ProjectCandidatesController, '/merchant/apply/list', { records: [7], total: 1 }],
])('%s that cannot be read are not none', async (_, type, path, data) => {
  // The path decides the side.
  if (path.startsWith('/merchant')) {
    await startMerchant()
    locator.put(MerchantMainController)
  } else {
    await (await startApp()).signIn()
    stack.replaceAll('/main')
  }
  // This has to come before the controller is made, or its first request could get a proper
  // answer.
  await obstruct(path, { reply: data, times: 9 })
  const { list } = locator.use(type, stack.page!)
  // `loading: false` makes sure that this is the final state.
  await expect.poll(() => list.shown).toMatchObject({ failed: true, loading: false })
})
