/*
 * Plays the Mine tab's controller against the test app, from the three counters to the entries
 * that need a login. The helper open starts the app, signs in unless told not to, and hands back
 * the controller with a function that reads the counters in the order favourites, contact-me, my
 * contacts. Tests that expect an answer from the server poll, and those that expect an instant
 * reset read at once.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { LoginController } from '@/features/auth/login/login-controller'
import { MainController } from '@/features/main/main-controller'
import { setFavorite } from '@/features/projects/set-favorite'
import { platform } from '@/platform'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { ProjectCard } from '@/services/project-card'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { MineController } from './mine-controller'

afterAll(stopServers)

async function open({ signedIn = true } = {}) {
  const app = await startApp()
  // With one-click login failing, a guest's login comes up as the sheet that the last test waits
  // for.
  platform.oneClickLogin.start = async () => { throw new Error('no carrier') }
  await locator.get(DeviceConfigService).fetchConfig()
  const auth = signedIn ? await app.signIn() : undefined
  stack.replaceAll('/main')
  // MineController looks up MainController in its onInit, so this one has to be there first.
  locator.put(MainController)
  const c = locator.put(MineController)
  const counts = () => [c.favoriteCount, c.contactMeCount, c.myContactsCount]
  // Lets the count begun by onInit come in, or it could still change the numbers during the test.
  if (signedIn) await expect.poll(counts).toEqual([23, 25, 25])
  return { ...app, auth: auth!, c, counts }
}

test('the counters follow what the person does, and whose they are', async () => {
  const { world, auth, signIn, counts } = await open()
  await setFavorite(ProjectCard.of({ id: '1001' }), true)
  await expect.poll(counts).toEqual([24, 25, 25])
  await signIn(world.people[2])
  // The reset runs within emit, before the new count has an answer, so the zeros can be read
  // without polling.
  auth.loggedIn.emit()
  expect(counts()).toEqual([0, 0, 0])
  await signIn()
  auth.loggedIn.emit()
  await expect.poll(counts).toEqual([24, 25, 25])
  await auth.logout()
  expect(counts()).toEqual([0, 0, 0])
})

test.each<[unknown, number]>([['7', 7], [{ count: 7 }, 0], ['many', 0], [null, 0]])('a count of %j shows as %i', async (data, shown) => {
  const { c } = await open()
  await obstruct('/favorite/count', { reply: { data } })
  await c.fetchCounts()
  expect(c.favoriteCount).toBe(shown)
})

test('one count that fails leaves all three as they were', async () => {
  const { world, c, counts } = await open()
  // The favourites request would now answer 0. That 23 stays shows that a good answer is dropped
  // together with the failed one.
  world.projects.favourites.length = 0
  await obstruct('/contact-me/count')
  await c.fetchCounts()
  expect(counts()).toEqual([23, 25, 25])
})

test.each([
  ['has yet to come', 0, '/mine/profile'],
  ['can\'t be loaded', 1, '/main'],
])('whose profile %s is not asked for a new one', async (_, times, route) => {
  const { auth, c } = await open()
  await quiet()                                        // it may be loading right now
  auth.userInfo = null
  await obstruct('/auth/userinfo', { status: 500, times })
  await c.openProfileCompletion()
  expect([stack.top?.name, currentToast.value?.text]).toEqual([route, times ? '操作失败，请重试' : undefined])
})

test.each([
  ['openFavorites', '/mine/favorite'],
  ['openContactMe', '/mine/contactMe'],
  ['openMyContacts', '/mine/apply'],
  ['openComplaints', '/complaint/my'],
  ['openMyOrders', '/main'],
  ['openInviteFriends', '/main'],
] as const)('%s asks a guest for a login, which leads to %s', async (entry, route) => {
  const { c } = await open({ signedIn: false })
  // Not awaited yet, since it stays pending until the login sheet is closed or used.
  const left = c[entry]()
  await expect.poll(() => stack.top?.kind, { timeout: 4000 }).toBe('sheet')
  stack.back()
  await left
  expect(stack.route).toBe('/main')

  const opened = c[entry]()
  await expect.poll(() => stack.top?.kind, { timeout: 4000 }).toBe('sheet')
  await Object.assign(locator.get(LoginController), { agreed: true, phone: '13800138000', code: '123456' }).sheetLogin()
  await opened
  // Orders and invitation stay on /main even after the login, as those two methods end once it is
  // done.
  expect(stack.route).toBe(route)
})
