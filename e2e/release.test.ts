/*
 * Builds the app for production with Vite, then opens that output in a browser and drives a pushed
 * message, a chat and a payment through it. The page reaches its phone through functions that run
 * here in Node, and the test reads what they recorded. The other two tests look at the settings
 * alone: one runs the build in a child process and reads its errors, the other resolves the
 * configuration for serving. The build in `beforeAll` has to be finished before the first test,
 * and the stubbed environment lasts until `afterAll`.
 */
import { execFile } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { build, resolveConfig } from 'vite'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { sandboxSettings } from '../sandbox/settings'
import { openApp } from './app'
import type { AppBridge, PhoneBridge } from './phone-host'

const RELEASE = 'node_modules/.cache/release'

const set = (settings: Record<string, string>) => Object.entries(settings).forEach(([name, value]) => vi.stubEnv(name, value))

/** A release whose back ends the sandbox plays, and nothing else. A busy machine may take its time for it. */
beforeAll(async () => {
  // Untidy on purpose: upper case, a slash at the end, double and trailing blanks, and both commas
  // and blanks between entries.
  const lists = { VITE_WEB_ORIGINS: 'https://Shop.example:8443, https://cards.example/ ', VITE_PAY_HOSTS: 'pay.example  bank.example:8443 ' }
  // Later spreads win, so the lists replace sandbox settings of the same name.
  set({ ...sandboxSettings, ...lists, VITE_ATTRIBUTION_HOST: '/nowhere', VITE_WEB_HOST: '/nowhere', NODE_ENV: 'production' })
  await build({
    mode: 'production', logLevel: 'error', build: { outDir: RELEASE, emptyOutDir: true },
    resolve: { alias: { '@/platform/host': fileURLToPath(new URL('phone-host.ts', import.meta.url)) } },
  })
}, 0)
afterAll(() => void vi.unstubAllEnvs())

test('a release takes messages, payments and pushes from its phone\'s host, and has nothing of the sandbox', async () => {
  const files = readdirSync(`${RELEASE}/assets`)
  // Compares the names of the files rather than a count, so that a failure tells which ones hold
  // the path.
  expect(files.filter(file => readFileSync(`${RELEASE}/assets/${file}`, 'utf8').includes('/sandbox'))).toEqual([])

  const sent: string[] = []
  const { url, world, page, see, tap, field, apply } = await openApp({ loggedIn: true }, RELEASE)
  // These run in Node, not in the page. `payOrder` reads the order as a query string and ends it
  // in the world before it answers, so the order is already settled when the page hears of the
  // payment.
  const phone: PhoneBridge = {
    async sendMessage(text, userID) { sent.push(`${userID}: ${text}`) },
    async payOrder(order) {
      world.orders.end(world.orders.find(new URLSearchParams(order).get('out_trade_no')!), 1)
      return '9000'
    },
  }
  for (const [name, answer] of Object.entries(phone)) await page.exposeFunction(name, answer)

  const publisher = `mch_${world.people[1]!.id}`
  // The push carries its data as a string of JSON, hence `stringify` here and a plain string in
  // `ext`.
  const ext = JSON.stringify({ entity: { page_index: 'im_list', im_account_id: publisher, project_id: '1001' } })
  // The app puts this function on `window` itself; calling it earlier would throw.
  await page.waitForFunction(() => 'pushTapped' in window)
  await page.evaluate(ext => (window as unknown as AppBridge).pushTapped({ ext }), ext)
  await field('输入消息').fill('在吗')
  await page.keyboard.press('Enter')
  await expect.poll(() => sent).toEqual([`${publisher}: 在吗`])
  await page.evaluate(publisher => (window as unknown as AppBridge).messageCame('在的', publisher), publisher)
  await see('在的').waitFor()

  await page.goto(`${url}/job/detail?jobId=${world.projects.trial.paid.id}`)
  await see(world.projects.trial.paid.title).waitFor()
  await apply()
  await tap('支付宝')
  await tap('确定支付')
  await page.locator('[data-route="/chat/detail"].settled').waitFor()
  expect(world.projects.applications).toHaveLength(1)
})

test('a release without settings of its own is not built, and says what is missing', async () => {
  // The child inherits `process.env`, which still holds the values stubbed in `beforeAll`, so each
  // sandbox setting is overridden, and the wrong ones are spread last.
  const settings = Object.fromEntries(Object.keys(sandboxSettings).map(name => [name, '']))
  const wrong = {
    VITE_USER_API: 'api.example.com', VITE_MERCHANT_API: 'http://api.example.com',
    VITE_WEB_ORIGINS: 'https://shop.example cards.example', VITE_PAY_HOSTS: 'pay.example https://bank.example',
  }
  // `execFile` rejects when the command fails, and the error carries `stderr`; the catch turns it
  // into a value to look at.
  const failure = await promisify(execFile)('npm', ['run', 'build'], { env: { ...process.env, ...settings, ...wrong } }).catch(error => error)
  // `[^]*` also runs over line breaks, so the complaints must come in this order, on whatever
  // lines.
  expect(failure.stderr).toMatch(/VITE_USER_API must be an https[^]*VITE_MERCHANT_API must be[^]*VITE_WEB_ORIGINS must be[^]*VITE_PAY_HOSTS must be[^]*VITE_ACTIVITY_SIGNING_KEY is missing[^]*npm start/)
})

test('who develops against back ends without https can', async () => {
  set({ VITE_USER_API: 'http://localhost:8080/api', VITE_WEB_ORIGINS: 'http://localhost:8081' })
  await resolveConfig({ mode: 'production' }, 'serve')
})
