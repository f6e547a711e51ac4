import type { Page, Worker } from 'playwright-core'
import { expect, test } from 'vitest'
import { hide, openApp } from './app'
import { login } from './people'

/** Asks in turn with the app: a browser that is asked while a notification is about to show forgets that one. */
const shownIn = (window: Page) => window.evaluate(() => navigator.locks.request('notifications', async () => {
  const worker = await navigator.serviceWorker.getRegistration()
  return (await worker?.getNotifications() ?? []).map(({ title, body }) => `${title}: ${body}`)
}))

/** A tap on the notification that shows, as the system reports it. A new window opens by the test's hand. */
const tapNotification = (worker: Worker) => worker.evaluate(async () => {
  const self = globalThis as any
  const all = () => self.clients.matchAll({ type: 'window', includeUncontrolled: true })
  self.clients.openWindow = async () => {
    for (;;) {
      const [opened] = await all()
      if (opened) return opened
    }
  }
  const [notification] = await self.navigator.locks.request('notifications', () => self.registration.getNotifications())
  const tap = new self.NotificationEvent('notificationclick', { notification })
  tap.waitUntil = () => {}
  self.dispatchEvent(tap)
})

test('what comes while nobody sees the app is notified, once a conversation, until it is read; a tap opens the chat', async () => {
  const app = await openApp({ permissions: ['notifications'] })
  const { url, page, context, world, see } = app
  await login(app)
  const [user, publisher] = [`app_${world.people[0]!.id}`, `mch_${world.people[1]!.id}`]
  const say = (text: string) => {
    const ext = JSON.stringify({ entity: { page_index: 'im_list', im_account_id: publisher, project_id: '1001' } })
    world.im.send(publisher, user, text, { push: { title: '小店', desc: text, ext } })
  }
  const shown = () => shownIn(page)
  /** Says it until that is told: the phone must be logged in, and the browser takes a new one along while it still removes the one before. */
  const isTold = (text: string) => expect.poll(() => (say(text), shown()), { interval: 300 }).toEqual([`小店: ${text}`])

  await hide(page)
  await isTold('在吗')
  say('明天能来吗')
  await expect.poll(shown).toEqual(['小店: 明天能来吗'])
  world.im.account(user).markRead(publisher)                    // in another window
  await expect.poll(shown).toEqual([])

  await isTold('九点')
  const worker = context.serviceWorkers()[0]!
  await tapNotification(worker)
  await page.locator('[data-route="/chat/detail"]').waitFor()
  await hide(page, false)
  say('带上身份证')
  await see('带上身份证').waitFor()
  expect(await shown()).toEqual([])

  await hide(page)
  await isTold('别迟到')              // also when its chat is open
  await hide(page, false)
  await expect.poll(shown).toEqual([])

  await hide(page)
  await isTold('到了吗')
  await page.close()
  await tapNotification(worker)
  const later = await context.newPage()
  await later.goto(url)
  await later.locator('[data-route="/chat/detail"]').getByText('到了吗').first().waitFor()
})

test('two windows of one account stay silent while one is in view, and ring once when none is', async () => {
  const app = await openApp({ permissions: ['notifications'] })
  const { url, page, context, world } = app
  await login(app)
  const other = await context.newPage()
  await other.goto(url)
  const user = `app_${world.people[0]!.id}`
  const inView = () => page.evaluate(async user => (await navigator.locks.query()).held!.filter(({ name }) => name === user).length, user)
  await expect.poll(inView, { timeout: 10_000 }).toBe(2)
  let rings = 0
  await context.exposeFunction('ring', () => { rings++ })
  for (const window of [page, other]) {
    await window.evaluate(() => {
      const { prototype } = ServiceWorkerRegistration
      const show = prototype.showNotification
      prototype.showNotification = async function (...notification) {
        await (globalThis as any).ring()
        return show.apply(this, notification)
      }
    })
  }
  await hide(page)

  const say = (desc: string) => void world.im.send('mch_77', user, desc, { push: { title: '小店', desc, ext: '{}' } })
  say('在吗')
  await other.locator('.banner').getByText('在吗').waitFor()
  await page.waitForTimeout(500)                       // a notification would show by now
  expect(await shownIn(page)).toEqual([])
  await hide(other)
  say('明天能来吗')
  await expect.poll(() => shownIn(page)).toEqual(['小店: 明天能来吗'])
  await page.waitForTimeout(500)                       // the other window would ring by now
  expect(rings).toBe(1)
})
