/*
 * Uses the search page, the long list of covers and the list of hot projects in a real browser.
 * Each test opens the app with `openWithModules`, two of them with a script that runs inside the
 * page and prepares the state. Positions and quick successions of taps are handled within
 * `evaluate`, since a round trip to Node between two steps would let frames pass.
 */
import { expect, test } from 'vitest'
import { openWithModules } from './app'
import { PASSWORD, PHONE } from './people'

test('a search begins under the fingers, answers the action key, and gives way to the start again', async () => {
  const { page, top, see, tap, field } = await openWithModules("stack.open('/job/search')")
  const box = field('请搜索你想要做的项目')
  // The page focuses the box itself. Keys typed before that would go elsewhere.
  await page.waitForFunction(() => document.activeElement?.matches('.search input'))
  await page.keyboard.type('咖啡师')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.results .project-card')
  // The action key has taken the focus off the box.
  expect(await box.evaluate(el => el === document.activeElement)).toBe(false)

  await page.mouse.move(187, 450)
  // Goes down to the end of the results, so that the later check for a `scrollTop` of 0 finds a
  // list that had been scrolled.
  while (!await see('没有更多了').isVisible()) {
    await page.mouse.wheel(0, 3000)
    await page.waitForTimeout(60)
  }
  await box.fill('量子力学')
  await tap('搜索')
  await see('暂无搜索结果，看看下面的推荐吧').waitFor()
  expect(await page.locator('.results').evaluate(el => el.scrollTop)).toBe(0)

  // A search that begins while the rankings are still being swiped leaves them where the swipe ends.
  await top.getByLabel('清空', { exact: true }).tap()
  // Swipe and tap happen in one task, with no frame between them, so the search begins before the
  // pager has come to rest.
  await see('量子力学').evaluate((word: HTMLElement) => {
    document.querySelector('.search .pager')!.scrollLeft = 375
    word.click()
  })
  await see('暂无搜索结果，看看下面的推荐吧').waitFor()
  await top.getByLabel('清空', { exact: true }).tap()
  // A pager at 375 shows the second ranking, so its word has to be the current one.
  await page.waitForSelector('.search .words [aria-current=true]:nth-child(2)')
  expect(await page.locator('.search .pager').evaluate(pager => pager.scrollLeft)).toBe(375)
  await top.getByLabel('返回').tap()
  await page.waitForFunction(() => (window as any).stack.route === '/main')
})

test('covers of every shape stand still on the way back up a long list', async () => {
  const { page, tap } = await openWithModules()
  await tap('发现')
  await page.waitForSelector('.discover .cover:not(.waiting)')
  await page.mouse.move(187, 450)
  const top = () => page.locator('.discover').evaluate(el => el.scrollTop)
  // Goes down in steps of 500, at least twelve of them, and after each waits until no cover within
  // the window is still waiting. A cover counts as out of view when its bottom is above 0 or its
  // top below the window.
  while (await top() < 6000) {
    await page.mouse.wheel(0, 500)
    await page.waitForTimeout(80)
    await page.waitForFunction(() => Array.from(document.querySelectorAll('.discover .waiting'), cover => cover.getBoundingClientRect())
      .every(({ top, bottom }) => bottom < 0 || top > innerHeight))
  }
  // After each step of 400 upwards, three frames pass before the places are noted and twelve more
  // before they are compared. Nothing scrolls in between, so a difference is a jump: a card at 120
  // that is then at 150 gives 30 and fails the limit of 1.
  const jumps = await page.locator('.discover').evaluate(async list => {
    const frame = () => new Promise(requestAnimationFrame)
    const jumps: number[] = []
    while (list.scrollTop > 0) {
      list.scrollBy(0, -400)
      for (let i = 0; i < 3; i++) await frame()
      const placeOf = (card: Element) => card.getBoundingClientRect().top
      // Leaves out just the cards below the window; those above it are measured too.
      const cards = [...list.querySelectorAll('article')].filter(card => placeOf(card) < innerHeight)
      const places = () => cards.map(placeOf)
      const before = places()
      for (let i = 0; i < 12; i++) await frame()
      jumps.push(...places().map((place, index) => Math.abs(place - before[index]!)))
    }
    return jumps
  })
  // `Math.max` of nothing is -Infinity and would pass the next check, so there must be enough
  // measurements.
  expect(jumps.length).toBeGreaterThan(20)
  expect(Math.max(...jumps)).toBeLessThan(1)
})

test('hot projects that take one tap, tapped one right after the other, leave the list, and no others do', async () => {
  // Logs in through the API and loads a feed of one category. `fill` puts its entries into the hot
  // tab, and `left` tells for each, in their first order, whether it is still there.
  const { page, tap } = await openWithModules(`
    import { locator } from '/src/core/locator.ts'
    import { ApiClient } from '/src/core/net/api-client.ts'
    import { AuthService } from '/src/services/account/auth-service.ts'
    import { HomeController } from '/src/features/projects/home/home-controller.ts'
    import { ProjectFeed } from '/src/features/projects/project-feed.ts'
    const auth = locator.get(AuthService)
    const body = { phone: '${PHONE}', password: '${PASSWORD}', deviceId: '' }
    await auth.saveTokens(await ApiClient.user.post('/app/auth/login-pwd', { body, needAuth: false }))
    await auth.fetchUserInfo()
    const direct = new ProjectFeed({ categoryId: 305 })
    await direct.refresh()
    const entries = direct.items.filter(({ project }) => project)
    const { feed } = locator.get(HomeController).tabs.find(({ kind }) => kind === 'hot')
    const fill = () => { feed.items = entries }
    const left = () => entries.map(entry => feed.items.includes(entry))
    Object.assign(window, { fill, left })`)
  await tap('热门')
  await page.waitForSelector('.hot')
  let answersAfter = 0
  // The first request goes on after 150 ms, the second after 300, so both taps are made before
  // either is answered.
  await page.route('**/direct-submit', route => setTimeout(() => route.continue(), answersAfter += 150))
  const left = await page.evaluate(async () => {
    const { fill, left } = window as any
    fill()
    await new Promise(requestAnimationFrame)
    for (const row of [...document.querySelectorAll<HTMLElement>('.hot')].slice(0, 2)) row.click()
    // Waits until two entries are gone, whichever they are; the check below tells whether they
    // were the right ones.
    while (left().filter((stays: boolean) => !stays).length < 2) await new Promise(requestAnimationFrame)
    return left()
  })
  expect(left.slice(0, 4)).toEqual([false, false, true, true])
})
