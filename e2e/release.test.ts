import { execFile } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { build } from 'vite'
import { expect, test, vi } from 'vitest'
import { sandboxSettings } from '../sandbox/settings'
import { openApp } from './app'
import type { AppBridge, PhoneBridge } from './phone-host'

const RELEASE = 'node_modules/.cache/release'

/** A release whose back ends the sandbox plays, and nothing else. */
async function buildRelease(host: string) {
  for (const [name, value] of Object.entries({ ...sandboxSettings, VITE_ATTRIBUTION_HOST: '/nowhere', VITE_WEB_HOST: '/nowhere', NODE_ENV: 'production' })) vi.stubEnv(name, value)
  await build({
    mode: 'production', logLevel: 'error', build: { outDir: RELEASE, emptyOutDir: true },
    resolve: { alias: { '@/platform/host': fileURLToPath(new URL(host, import.meta.url)) } },
  })
  vi.unstubAllEnvs()
}

test('a release takes messages, payments and pushes from its phone\'s host, and has nothing of the sandbox', async () => {
  await buildRelease('phone-host.ts')
  const files = readdirSync(`${RELEASE}/assets`)
  expect(files.filter(file => readFileSync(`${RELEASE}/assets/${file}`, 'utf8').includes('/sandbox'))).toEqual([])

  const sent: string[] = []
  const { url, world, page, see, tap, field, apply } = await openApp({ loggedIn: true }, RELEASE)
  const phone: PhoneBridge = {
    async sendMessage(text, userID) { sent.push(`${userID}: ${text}`) },
    async payOrder(order) {
      world.orders.end(world.orders.find(new URLSearchParams(order).get('out_trade_no')!), 1)
      return '9000'
    },
  }
  for (const [name, answer] of Object.entries(phone)) await page.exposeFunction(name, answer)

  const publisher = `mch_${world.people[1]!.id}`
  const ext = JSON.stringify({ entity: { page_index: 'im_list', im_account_id: publisher, project_id: '1001' } })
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
  const settings = Object.fromEntries(Object.keys(sandboxSettings).map(name => [name, '']))
  const failure = await promisify(execFile)('npm', ['run', 'build'], { env: { ...process.env, ...settings, VITE_USER_API: 'api.example.com' } }).catch(error => error)
  expect(failure.stderr).toMatch(/VITE_USER_API must be an address[^]*VITE_ACTIVITY_SIGNING_KEY is missing[^]*npm start/)
})
