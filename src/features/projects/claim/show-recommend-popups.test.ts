/*
 * Runs the whole offer against the test back end, from the configuration to the page that opens at
 * the end. No button is pressed: a test closes the top layer with a project, as a confirmation
 * would, and then looks at the stack, the events or the stored application. `start` leaves a
 * signed-in user on a job page, which is the layer that the offer must find on top.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack, type Layer } from '@/core/stack'
import { DeviceConfigService } from '@/services/config/device-config-service'
import type { ProjectCard } from '@/services/project-card'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import { showRecommendPopups } from './show-recommend-popups'

afterAll(stopServers)
afterEach(() => void vi.restoreAllMocks())

async function start(config = {}) {
  const app = await startApp()
  // Has to come before `fetchConfig`: the offer reads the configuration held by the service and
  // does not ask for it again.
  Object.assign(app.world.config, config)
  await app.signIn()
  await locator.get(DeviceConfigService).fetchConfig()
  return { ...app, page: stack.replaceAll('/job/detail', { jobId: '1' }) }
}
const opened = (kind: string) => expect.poll(() => stack.top?.kind).toBe(kind)
const popupRequest = { categoryId: -1, ageGenderFilter: true, size: 10, pageNo: 1 }

test('the project of the menu\'s own list is offered, and applied to at once', async () => {
  const { page, world } = await start()
  // Not awaited, since the promise settles only after the layer has been answered below.
  void showRecommendPopups(page)
  await opened('sheet')
  const layer = stack.top as Layer<ProjectCard>
  layer.close(layer.args.project as ProjectCard)
  await expect.poll(() => stack.top?.name).toBe('/chat/detail')
  expect(String(world.projects.applications[0]!.project.id)).toBe((layer.args.project as ProjectCard).id)
})

test.each([
  ['with a head', 0.69, undefined],
  ['with a ribbon', 0.7, popupRequest],
])('without such a list a popup %s offers several; one that takes more than a tap opens', async (_, chance, sourceDetail) => {
  // Without menus there is no `detail_rec_popup` entry, so the sheet is passed over.
  const { page, phone } = await start({ menus: {} })
  // The two chances lie on either side of the limit: 0.69 is below 0.7 and gives no ribbon, while
  // 0.7 itself already gives one.
  vi.spyOn(Math, 'random').mockReturnValue(chance)
  void showRecommendPopups(page)
  await opened('dialog')
  const candidates = stack.top!.args.candidates as ProjectCard[]
  expect(candidates.length).toBeGreaterThan(5)
  const plain = candidates.find(({ directSignupEnabled }) => !directSignupEnabled)!
  stack.top!.close(plain)
  await expect.poll(() => stack.top?.name).toBe('/job/detail')
  expect(stack.top!.args).toEqual({ jobId: plain.id, source: 'claim_popup', source_name: '领取弹窗', sourceDetail })
  expect(phone.events.slice(-2)).toMatchObject([{ name: 'popup_show' }, { name: 'popup_click', parameters: { action: 'confirm' } }])
})

test('a list without a project gives way to the popup', async () => {
  const { page } = await start()
  // Spoils the sheet's request only. The popup's own request needs a real answer, because an empty
  // list would end the offer.
  await obstruct('/project/list', { reply: { project: null } })
  void showRecommendPopups(page)
  await opened('dialog')
})

test('nothing is offered when the back end says so, nor to somebody who has gone elsewhere', async () => {
  const { page } = await start({ detailsPerPersonPushSwitch: 0 })
  await showRecommendPopups(page)
  expect(stack.top).toBe(page)

  const { page: left } = await start()
  const offered = showRecommendPopups(left)
  // The offer has already passed its first check and is waiting for projects. Only the check after
  // the answer can notice that another page is on top.
  const help = stack.open('/help')
  await offered
  expect(stack.top).toBe(help)
})
