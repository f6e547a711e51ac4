import { chromium, type Browser, type Page } from 'playwright-core'
import { expect, inject, onTestFinished } from 'vitest'
import { serveApp } from '../sandbox/serve'
import type { LoginToken } from '../src/services/account/user-info'
import { builtPlaces, MODULES } from './build-with-modules'

const phone = {
  viewport: { width: 375, height: 812 }, isMobile: true, hasTouch: true, deviceScaleFactor: 2, locale: 'zh-CN',
}
/** The layer on top, once it stands there and nothing leaves it: no finger hits what still moves, not even in its frames. */
export const TOP = '.layer:last-child.settled:not([inert])'
const browsers = new Map<string, Promise<Browser>>()
/** The browser guesses where a finger goes, and on a busy machine such guesses swallow some of its moves. */
const WITHOUT_GUESSES = '--disable-features=WaitForLateScrollEvents,ResamplingScrollEvents,FilteringScrollPrediction,UpdateScrollPredictorInputMapping'

interface Start {
  /** Where the app is opened, as by a link or a shortcut. */
  path?: string
  /** The user has consented in an earlier run; true unless said otherwise. */
  consented?: boolean
  /** The first of the world's people has logged in in an earlier run. */
  loggedIn?: boolean
  /** The second of them, who publishes projects, is signed in on the merchant side. */
  asMerchant?: boolean
  /** Whoever is signed in has proved their name. */
  verified?: boolean
  permissions?: string[]
  /** What the back end's configuration and its version check answer, besides what they always do. */
  config?: Record<string, unknown>
  version?: Record<string, unknown>
  prepare?: (page: Page) => Promise<unknown>
}

/** The built app on a phone of its own, with a world of its own. */
export async function openApp(start: Start = {}, build?: string) {
  const { url, world, close } = await serveApp(0, { build })
  onTestFinished(close)
  Object.assign(world.config, { homeRecPopupSize: 0 }, start.config)      // nothing to recommend, so no popup over the home page
  Object.assign(world.version, start.version)
  const person = world.people[start.asMerchant ? 1 : 0]!
  if (start.verified) world.verifiedFaces.add(person.id)
  const phone = await openPhone(url, start, {
    ...(start.loggedIn || start.asMerchant) && tokensOf('', world.signIn(person, 'user')),
    ...start.asMerchant && { ...tokensOf('merchant_', world.signIn(person, 'merchant')), current_identity: 'merchant' },
  })

  /** Turns the sandbox's switches, as its control page does. */
  const control = async (switches: Record<string, unknown>) => {
    const reply = await (await phone.page.request.post(`${url}/sandbox/control`, { data: switches })).json()
    if (reply.code !== 200) throw new Error(reply.msg)
  }
  return { url, world, control, ...phone }
}

const tokensOf = (side: '' | 'merchant_', { accessToken, refreshToken }: LoginToken) =>
  ({ [`${side}access_token`]: accessToken, [`${side}refresh_token`]: refreshToken })

/** The same, where `script`, the text of a module, can import the app's code by its place; `stack` is on the window already. */
export async function openWithModules(script = '', start: Start = {}) {
  const phone = await openApp(start, MODULES)
  await phone.page.waitForSelector('[data-route$="/main"]')
  const content = `import { stack } from '/src/core/stack.ts'\nObject.assign(window, { stack })\n${script}\nObject.assign(window, { ready: true })`
  await phone.page.route('**/journey.js', route => route.fulfill({ contentType: 'text/javascript', body: builtPlaces(content) }), { times: 1 })
  await phone.page.addScriptTag({ type: 'module', url: '/journey.js' })                // the page runs no inline scripts
  await phone.page.waitForFunction(() => 'ready' in window)
  return phone
}

/** Puts the app behind others, or in front of them again. */
export const hide = (page: Page, hidden = true) => page.evaluate(hidden => {
  Object.defineProperty(document, 'hidden', { value: hidden, configurable: true })
  document.dispatchEvent(new Event('visibilitychange'))
}, hidden)

/** In the page: whether it rests already. */
async function rests() {
  const places = () => Array.from(document.querySelectorAll('.scroll, .pager, .track'), el => `${el.scrollTop} ${el.scrollLeft}`).join()
  /** What moves on a page that is hidden stands still until the page shows again, and what turns for ever comes to no end. */
  const endsSoon = ({ effect, playState }: Animation) =>
    playState === 'running' && Number(effect!.getComputedTiming().endTime) <= 1000 && !(effect as KeyframeEffect).target?.closest('.hidden')
  const before = places()
  for (let frame = 0; frame < 5; frame++) await document.body.animate(null, 1).finished        // goes on also where a test has taken the clock
  return places() === before && !document.getAnimations().some(endsSoon) && !document.querySelector('.leaving, html > i') &&
    document.querySelector('.layer:last-child')!.matches('.settled')
}

/** A browser that looks like a phone, at the given address, with what an earlier run has stored. */
export async function openPhone(url: string, { path = '/', consented = true, permissions = [], prepare }: Start = {}, earlier: Record<string, string> = {}) {
  const { browser, shell } = inject('chromium')
  const executablePath = permissions.includes('notifications') ? browser : shell
  const launched = browsers.get(executablePath) ?? chromium.launch({ executablePath, args: [WITHOUT_GUESSES] })
  browsers.set(executablePath, launched)
  const context = await (await launched).newContext({ ...phone, permissions })
  context.setDefaultTimeout(30_000)
  const page = await context.newPage()
  const errors: string[] = []
  page.on('pageerror', error => errors.push(error.message))
  page.on('console', message => {
    if (message.text().includes('Content Security Policy')) errors.push(message.text())
  })
  onTestFinished(async ({ task }) => {
    if (task.result?.state === 'fail') await page.screenshot({ path: `e2e/shots/${task.name} ${context.browser()!.contexts().indexOf(context) + 1}.png` }).catch(() => {})
    await context.close()
    expect(errors, 'the page failed').toEqual([])
  })
  const stored = { ...consented && { agreement_accepted: true }, ...earlier }
  await page.addInitScript(stored => {
    if (self !== window.top || sessionStorage.begun) return                     // a restart finds what the app has left
    sessionStorage.begun = true
    for (const [key, value] of Object.entries(stored)) localStorage[`com.norvek.quorrima_xj_${key}`] = JSON.stringify(value)
  }, stored)
  await prepare?.(page)
  await page.goto(url + path)

  /** A text that a person can see: on the layer on top, in the chosen tab, or in a toast. */
  const see = (text: string | RegExp) =>
    page.locator(`${TOP}, .toast`).getByText(text, { exact: typeof text === 'string' }).and(page.locator(':not([inert] *)')).first()
  const top = page.locator(TOP)
  /** The web page that it shows. */
  const web = top.frameLocator('iframe')
  /** An input of the layer on top, by its hint. */
  const field = (hint: string) => top.getByPlaceholder(hint)
  /** Waits until what was opened stands, what was closed has gone, and nothing scrolls or moves to an end any more. */
  const settled = () => expect.poll(() => page.evaluate(rests)).toBe(true)
  /** Taps the project's button, which beats and so never rests. */
  const apply = async () => {
    await settled()
    await top.locator('.apply-bar .apply').tap({ force: true })
  }
  /** Follows the next banner, with this text. To be called before it comes: it may have gone before a finger could aim at it. */
  const tapBanner = (hasText?: string) => page.locator('button.banner:not([inert])', { hasText }).evaluate((banner: HTMLButtonElement) => banner.click())
  /** Does something in WeChat, Alipay or another app that stands in front, and waits until it has gone. */
  const otherApp = async (button: string) => {
    await page.locator('dialog').getByText(button, { exact: true }).tap()
    await page.locator('dialog').waitFor({ state: 'detached' })
  }
  return { page, context, top, web, see, field, settled, apply, tapBanner, otherApp, tap: (text: string | RegExp) => see(text).tap() }
}
