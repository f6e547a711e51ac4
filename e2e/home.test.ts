/*
 * Checks that the home page's lists stay where a person left them, while tabs, the trending strip,
 * late answers and other pages come and go. Most tests measure with place, which gives the visible
 * list's scroll offset and its upper edge on the screen, and compare the values before and after
 * an action. openHome adds a swipe made of real touch events, which waits before and after until
 * the page is still. The last tests turn to keyboard use, unusable stored data and the loading of
 * code for other pages.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openApp, openWithModules } from './app'
import { fingersOn } from './fingers'

/** The list that a person sees now: its place, and where it begins on the screen. */
const place = (page: Page) => page.locator('.tab-page:not([inert]) .scroll').first().evaluate(list =>
  ({ top: Math.round(list.scrollTop), from: Math.round(list.getBoundingClientRect().y) }))
const title = (page: Page) => page.locator('[role=tab][aria-selected=true]').textContent().then(text => text!.trim())

async function openHome() {
  const phone = await openApp({ config: { homeRecPopupSize: 3 } })
  const { page, settled } = phone
  await page.waitForSelector('.project-card')
  // The strip moves the list's upper edge, so a place measured before it is shown would be no use
  // as a starting value.
  await page.waitForFunction(() => document.querySelector('.strip-shown .strip'))
  const { touch, rest } = await fingersOn(page)
  /** Where a finger moves the page itself, and no row in it. */
  const plainPlace = () => page.evaluate(() =>
    [300, 350, 400, 450, 500, 550, 600].find(y => !document.elementFromPoint(187, y)!.closest('.carousel, .kingkong'))!)
  /** A finger goes by `x` or `y` and comes to rest, so that it throws nothing on. */
  async function swipe(x: number, y: number) {
    await settled()
    // The path is centred on x 187 and y 450: a swipe of -300 upwards goes from 600 to 300. A
    // sideways swipe looks for a height without a row that scrolls sideways itself, because such a
    // row would take the movement.
    const from = { x: 187 - x / 2, y: y ? 450 - y / 2 : await plainPlace() }
    await touch('touchStart', from)
    for (let step = 1; step <= 8; step++) await touch('touchMove', { x: from.x + x * step / 8, y: from.y + y * step / 8 })
    rest()
    await touch('touchEnd')
    await settled()
  }
  return { ...phone, swipe }
}

test('the trending strip gives way to a scroll downwards and moves nothing under the finger, and each tab keeps its place', async () => {
  const { page, swipe, tap, settled } = await openHome()
  const start = await place(page)
  await swipe(0, -300)
  const down = await place(page)
  expect(down.top).toBeGreaterThan(100)
  // The list begins 100 pixels higher, which is the height that the strip has given up.
  expect(start.from - down.from).toBe(100)

  await swipe(-300, 0)
  // A tab not yet visited starts at its top with the strip shown, although the tab before was
  // scrolled and had none.
  expect([await title(page), await place(page)]).toEqual(['发现', start])
  await tap('线上')
  await page.waitForSelector('.tab-page:not([inert]) .project-card')
  await swipe(0, -300)
  await swipe(-300, 0)
  expect(await title(page)).toBe('日结')
  await swipe(300, 0)
  // Back on 线上 both values must have lasted: the list's offset, and the strip hidden as it was
  // left.
  const online = await place(page)
  expect([await title(page), online.top > 100, online.from]).toEqual(['线上', true, down.from])

  await tap('精选')
  // The pager still slides after the tap. Only at 0 does the first tab fill the screen.
  await page.waitForFunction(() => document.querySelector('.pager')!.scrollLeft === 0)
  expect([await title(page), await place(page)]).toEqual(['精选', down])
  const card = await page.locator('.feed .project-card').nth(2).elementHandle()
  // A short way down brings the strip back, a longer way up takes it off again.
  for (const [way, from] of [[60, start.from], [-200, down.from]] as const) {
    const before = (await card!.boundingBox())!.y
    await swipe(0, way)
    expect((await place(page)).from).toBe(from)
    const moved = (await card!.boundingBox())!.y - before
    // The card has to follow the finger and not the strip. With 20 pixels of slack a way of 60
    // moves it by 40, which is 20 off; a strip pushing it by another 100 would make that 80.
    expect(Math.abs(way - moved), `${moved} px for a finger's ${way}`).toBeLessThan(50)                // the browser waits for 15 to 23 px before it scrolls; the strip has 100
  }
  await tap('热门')
  await settled()
  // A list out of sight that scrolls on must not hide the strip over the tab that is now shown.
  await page.evaluate(() => { document.querySelector('.tab-page[inert] .scroll')!.scrollTop += 200 })       // it still rolls
  await settled()
  expect(await place(page)).toEqual(start)
})

test('back from a project the list stands where it was, also far down', async () => {
  const { page, settled } = await openHome()
  // Wheel events go to whatever lies under the mouse, so it has to be over the list.
  await page.mouse.move(187, 450)
  // The list grows while it is scrolled, so it takes many small steps with pauses to get past
  // 3000.
  while ((await place(page)).top < 3000) {
    await page.mouse.wheel(0, 600)
    await page.waitForTimeout(60)
  }
  await settled()
  const before = await place(page)
  const card = page.locator('.tab-page:not([inert]) .project-card').filter({ visible: true })
  const seen = () => card.allTextContents()
  const texts = await seen()
  // A tap at a position leaves the list alone, whereas a tap on a locator may scroll its element
  // into view first and spoil the place just measured.
  await page.touchscreen.tap(187, 400)
  await page.waitForSelector('[data-route="/job/detail"].settled')
  await page.goBack()
  await page.waitForSelector('[data-route="/job/detail"]', { state: 'detached' })
  expect([await place(page), (await seen()).slice(0, texts.length)], 'with what may have come below').toEqual([before, texts])
})

test('a hot project, which appears with the second page, moves nothing that a person reads', async () => {
  // The promise's resolver is taken outside, so that the test decides when the second page
  // arrives.
  let sendSecond!: () => void
  const second = new Promise<void>(resolve => { sendSecond = resolve })
  const { page, settled } = await openApp({
    prepare: page => page.route('**/project/list', async route => {
      const response = await route.fetch()
      const answer = await response.json()
      // The first item of page one is turned into type 2, and every later page is held back until
      // sendSecond is called.
      if (route.request().postDataJSON().pageNo === 1) answer.data.items[0].type = 2
      else await second
      await route.fulfill({ response, json: answer })
    }),
  })
  await page.locator('.project-card').last().waitFor()
  const list = page.locator('.tab-page .scroll')
  await list.evaluate(el => el.scrollTo(0, 600))                       // the strip above takes 100 of it along
  await settled()
  const card = page.locator('.project-card').nth(3)
  const before = await card.boundingBox()
  expect(await list.locator('.hot-pick').count()).toBe(0)
  sendSecond()
  await list.locator('.hot-pick').first().waitFor()
  await settled()
  // The whole box is compared. Anything put in above the card without adjusting the scroll would
  // change its y.
  expect(await card.boundingBox()).toEqual(before)
})

test('whoever logs in under another page finds the lists at their top', async () => {
  const { page, settled } = await openWithModules(`
    import { locator } from '/src/core/locator.ts'
    import { AuthService } from '/src/services/account/auth-service.ts'
    Object.assign(window, { auth: locator.get(AuthService) })`)
  await page.locator('.project-card').first().waitFor()
  const start = await place(page)
  await page.locator('.tab-page .scroll').evaluate(el => el.scrollTo(0, 500))
  await settled()
  expect((await place(page)).top).toBe(400)                // the strip above has gone
  // The new list is requested while the help page covers the home page. Waiting for the answer
  // before going back makes sure that the reset happens out of sight.
  const answer = page.waitForResponse('**/project/list')
  await page.evaluate(() => {
    const { stack, auth } = window as any
    stack.open('/help')
    // The login is only announced, not carried out. The delay lets the help page open first.
    setTimeout(() => auth.loggedIn.emit(), 500)
  })
  await answer
  await page.goBack()
  await settled()
  expect(await place(page)).toEqual(start)
})

test('the keys lead through the tabs, and the chosen one is in sight', async () => {
  const { page } = await openHome()
  await page.locator('[role=tab][aria-selected=true]').focus()
  // Nine steps from 精选 end at a tab that begins outside the screen, so the row of tabs has to
  // scroll along.
  for (let i = 0; i < 9; i++) await page.keyboard.press('ArrowRight')
  expect(await title(page)).toBe('实时热榜')
  await page.waitForFunction(() => {
    const { left, right } = document.querySelector('[role=tab][aria-selected=true]')!.getBoundingClientRect()
    return left > 0 && right < 375
  })
  await page.keyboard.press('ArrowLeft')
  expect(await title(page)).toBe('活动')
})

test('the app starts whatever is stored and configured, also when the browser\'s database never answers', async () => {
  const keys = ['access_token', 'current_identity', 'custom_channel_code', 'channel_code', 'app_config', 'user_info', 'recent_accounts', 'browse_bubble_enabled']
  const { page } = await openApp({
    config: { appVersion: 5, mustLogin: 'no' },
    prepare: page => page.addInitScript(keys => {
      // The returned object is no real request and fires no event, so whoever waits for the
      // database waits for good. The start must not depend on it.
      IDBFactory.prototype.open = () => ({}) as IDBOpenDBRequest
      // The text 7 can be parsed as JSON but gives a bare number, so code that expects an object
      // or a known word has to cope with it.
      for (const key of keys) localStorage[`com.norvek.quorrima_xj_${key}`] = '7'
      localStorage['com.norvek.quorrima_xj_refresh_token'] = 'sealed:AAAA.AAAA'
    }, keys),
  })
  await page.waitForSelector('.project-card')
})

test('the code of other pages waits until the first screen stands and no finger moves', async () => {
  const asked: string[] = []
  let answer!: () => void
  const isAnswered = new Promise<void>(resolve => { answer = resolve })
  const { page } = await openApp({
    loggedIn: true,
    async prepare(page) {
      page.on('request', request => asked.push(request.url()))
      // Holding the list back keeps the first screen unfinished for as long as the test wants.
      await page.route('**/project/list*', async route => {
        await isAnswered
        await route.continue()
      })
    },
  })
  const hasCode = () => asked.some(url => /\/project-.{8}\.js/.test(url))
  const LONGER_THAN_A_REST = 1500
  await page.locator('.loading').first().waitFor()
  // That something does not happen can only be seen by waiting longer than it would take.
  await page.waitForTimeout(LONGER_THAN_A_REST)
  expect(hasCode(), 'while the projects are still to come').toBe(false)

  // A touchmove every 50 ms looks like a finger that doesn't rest, so the code must stay unasked
  // for although the projects are there by now.
  await page.evaluate(() => Object.assign(window, { moving: setInterval(() => dispatchEvent(new Event('touchmove')), 50) }))
  answer()
  await page.locator('.project-card').first().waitFor()
  await page.waitForTimeout(LONGER_THAN_A_REST)
  expect(hasCode(), 'under a finger').toBe(false)
  await page.evaluate(() => clearInterval((window as any).moving))
  await expect.poll(hasCode).toBe(true)
})
