/*
 * Pays the fee for a project and counts applications, orders and payments in the simulated back
 * end afterwards. `lookAtPaidProject` signs in, opens the project by a link and returns the steps
 * that the tests share. They cover a refusal, an app that is gone while the payment completes, and
 * an application that fails after payment. In each, a fee that has been paid must not be charged
 * again.
 */
import { expect, test } from 'vitest'
import { openApp } from './app'

/** A signed-in person looks at a project that costs a fee. */
async function lookAtPaidProject() {
  const phone = await openApp({ loggedIn: true })
  const { world, page, see, tap, settled, control } = phone
  const project = world.projects.trial.paid
  const open = async () => {
    await see('前路皆机遇').waitFor()
    // The link is sent only when the main page shows, so the app is there to take it.
    await control({ link: `app://job/detail?jobId=${project.id}` })
    await see(project.title).waitFor()
    await settled()
  }
  await open()
  const choose = async (method: string) => {
    await tap(method)
    await tap('确定支付')
  }
  const chatOpens = () => page.locator('[data-route="/chat/detail"].settled').waitFor()
  const counts = () => {
    const orders = world.orders.all.filter(order => order.project === project)
    return { applications: world.projects.applications.length, orders: orders.length, payments: orders.filter(({ status }) => status === 1).length }
  }
  return { ...phone, open, choose, chatOpens, counts }
}

test('who refuses to pay the fee doesn\'t apply, and who then pays does', async () => {
  const { see, otherApp, apply, choose, chatOpens, counts } = await lookAtPaidProject()
  await apply()
  await choose('微信')
  await otherApp('拒绝')
  await see('项目详情').waitFor()
  // The refused attempt leaves an order without a payment. The next attempt makes a second order,
  // hence 2 orders and 1 payment below.
  expect(counts()).toEqual({ applications: 0, orders: 1, payments: 0 })

  await apply()
  await choose('支付宝')
  await otherApp('确认付款')
  await chatOpens()
  expect(counts()).toEqual({ applications: 1, orders: 2, payments: 1 })
})

test('a fee that is paid after the app has died is told at its next start, and not charged again', async () => {
  const { page, url, world, tap, otherApp, apply, choose, chatOpens, counts } = await lookAtPaidProject()
  await apply()
  await choose('微信')
  await page.locator('dialog').getByText('确认支付').waitFor()
  // Leaves the app for a plain picture of the same origin: its code stops, but its stored data
  // stays. The order is then ended as paid while no app is running.
  await page.goto(`${url}/icon.svg`)
  world.orders.end(world.orders.all.at(-1)!, 1)
  await page.goto(url)
  await otherApp('确认支付')
  await tap('去报名')
  await apply()
  await chatOpens()
  expect(counts()).toEqual({ applications: 1, orders: 1, payments: 1 })
})

test('after a start at which the browser\'s database is slow, people are still signed in, and their fee is still paid', async () => {
  const { page, url, see, tap, settled, control, world, otherApp, apply, choose, chatOpens, counts } = await lookAtPaidProject()
  // The fee goes through, but handing in the application fails with 400. That leaves a paid order
  // without an application, which the next attempt has to use.
  await control({ obstacle: { path: '/app/apply/submit', status: 400 } })
  await apply()
  await choose('微信')
  await otherApp('确认支付')
  await see(/报名失败/).waitFor()
  expect(counts()).toEqual({ applications: 0, orders: 1, payments: 1 })

  // The function runs in the page before the app's own scripts at the next load. It is sent as
  // source, so it may use nothing from this file.
  await page.addInitScript(slowDatabase)
  await page.goto(url)
  await page.getByText('加载中...').waitFor()
  await tap('去报名')
  await see(world.projects.trial.paid.title).waitFor()
  await settled()
  await apply()
  await chatOpens()
  expect(counts()).toEqual({ applications: 1, orders: 1, payments: 1 })
})

/** It opens after five seconds. */
function slowDatabase() {
  const { open } = IDBFactory.prototype
  IDBFactory.prototype.open = function (...args) {
    const request = open.apply(this, args)
    // The caller gets this object instead of the real request. `result` is a getter because
    // reading it on a request that is still pending throws.
    const late = { get result() { return request.result } } as IDBOpenDBRequest
    // Passed on at once, as an upgrade's transaction would be over by the time a delayed handler
    // ran. Only the success is held back.
    request.onupgradeneeded = event => late.onupgradeneeded?.(event)
    request.onsuccess = event => setTimeout(() => late.onsuccess?.(event), 5000)
    return late
  }
}
