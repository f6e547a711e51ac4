/*
 * Mounts LongList.vue as a page of the app and steers it from the test through the `list` object
 * on the page's window. `act` changes that object, `scroll` moves the list, and both then wait
 * some frames so that it can react. `asked` and `seen` read what came of it: how many requests for
 * more were made, and which entries stand where. The first test is about when the list asks, the
 * second about how much it draws and whether it keeps its place.
 */
import { expect, test } from 'vitest'
import { openWithModules } from './app'

/** The list of LongList.vue: what it holds, asks for and shows. */
interface List {
  items: readonly number[]
  columns: 1 | 2
  failed: boolean
  asked: number
  refresh: () => unknown
  more: () => unknown
}
/**
 * The first part leaves out layers that belong to a route, so this matches the layer that
 * `stack.show` made for the list.
 */
const PAGE = '.layer:not([data-route]):has(.long-list)'

async function openList() {
  const { page, tap, settled } = await openWithModules(`
    import LongList from '/e2e/LongList.vue'
    Object.assign(window, { numbers: (from, count) => Array.from({ length: count }, (_, i) => from + i) })
    stack.show('page', LongList)`)
  await page.waitForSelector(`${PAGE}.settled .scroll`)
  /** The browser tells of scrolls, and of what has come into sight, with its frames, which are rare on a busy machine. */
  const rest = () => page.evaluate(async () => {
    for (let frame = 0; frame < 15; frame++) await new Promise(requestAnimationFrame)
  })
  /** Lets the back end act, or a finger scroll, and waits until the list has taken it. */
  const act = async (action: (list: List, numbers: (from: number, count: number) => number[]) => unknown) => {
    // The action travels as its source text, so it may use its two parameters and the page's
    // globals, but nothing from this file. `void` drops its result, so a promise it returns is not
    // waited for.
    await page.evaluate(`void (${action})(list, numbers)`)
    await rest()
  }
  const scroll = async (top: number) => {
    await page.locator(`${PAGE} .scroll`).evaluate((el, top) => el.scrollTo(0, top), top)
    await rest()
  }
  const asked = () => page.evaluate(() => {
    const { list } = window as unknown as { list: List }
    const { asked } = list
    // Reading sets the count back to zero, so each check sees what was asked since the check
    // before.
    list.asked = 0
    return asked
  })
  /** The entries on the screen, each with its place on it. */
  const seen = () => page.locator(`${PAGE} .entry`).evaluateAll(entries => entries
    .map(entry => `${entry.textContent} at ${Math.round(entry.getBoundingClientRect().y)}`)
    .filter(text => Number(text.split(' at ')[1]) > -60 && Number(text.split(' at ')[1]) < 812))
  return { page, tap, settled, act, scroll, asked, seen }
}

/** The end that comes into sight and the scroll that brought it there may both ask. */
const once = [1, 2]

test('a list asks for more ahead of its end, and never by itself for what did not come', async () => {
  const { act, scroll, asked, tap, page } = await openList()
  await act((list, numbers) => { list.items = numbers(0, 40) })
  expect(await asked(), 'far from the end').toBe(0)
  await scroll(3600)
  // No entries have come. A list that kept asking by itself would pass 2 within the frames that
  // `scroll` waits.
  expect(once, 'a page that fails').toContain(await asked())
  await scroll(9999)
  expect(once, 'which the next scroll asks for again').toContain(await asked())

  // The answer is a new array with the same entries: something came, but nothing was added.
  await act(list => { list.more = () => setTimeout(() => { list.items = [...list.items] }) })
  await scroll(3600)
  expect(once, 'an empty page').toContain(await asked())
  await act((list, numbers) => {
    // Each answer adds the next two numbers: 2 entries become 4 with 2 and 3, and so on until 60,
    // when no answer comes any more. Nobody scrolls here, so the requests come from the list
    // itself.
    list.more = () => list.items.length < 60 && setTimeout(() => { list.items = [...list.items, ...numbers(list.items.length, 2)] })
    list.items = numbers(0, 2)
  })
  expect(await asked(), 'small pages, until the screen is more than full').toBeGreaterThan(3)

  await act(list => {
    list.failed = true
    // This promise never settles, so the loading text looked for below can't vanish too early.
    list.refresh = () => new Promise(() => {})
  })
  expect(await asked(), 'behind an error').toBe(0)
  await tap('加载失败，请稍后重试')                      // as good as the button under it
  await page.locator(PAGE).getByText('加载中').waitFor()
})

test('a list of thousands draws what is near, and keeps its place', async () => {
  const { page, settled, act, scroll, seen } = await openList()
  await act((list, numbers) => { list.items = numbers(0, 3000) })
  await scroll(60_000)
  const before = await seen()
  expect(before.length).toBeGreaterThan(5)
  expect(await page.locator(`${PAGE} .entry`).count()).toBeLessThan(120)

  const go = async (way: () => unknown) => {
    await page.evaluate(way)
    await settled()
  }
  // Another page covers the list while ten entries are added at its end. Once that page closes,
  // the same entries must be at the same heights.
  await go(() => (window as any).stack.show('page', { render: () => '?' }))
  await act((list, numbers) => { list.items = [...list.items, ...numbers(3000, 10)] })
  await go(() => (window as any).stack.top.close())
  expect(await seen()).toEqual(before)

  // The refresh stays open until the test calls `answer`, which first puts in the new items and
  // then resolves. So the loading text can be checked in between.
  await page.evaluate(() => (window as any).list.refresh = () => new Promise<void>(resolve => {
    (window as any).answer = () => {
      Object.assign((window as any).list, { items: [5, 6, 7] })
      resolve()
    }
  }))
  await page.touchscreen.tap(187, 400)
  await page.locator(PAGE).getByText('加载中').waitFor()
  await go(() => (window as any).answer())
  // Each text is the item, its index and its height on the screen: item 7 has index 2 and starts
  // at 340. After the refresh the list begins at the top, though it had been scrolled far down.
  expect(await seen()).toEqual(['5 0 at 0', '6 1 at 160', '7 2 at 340'])

  await act((list, numbers) => {
    list.columns = 2
    list.items = numbers(0, 5)
  })
  // Entries are read column by column: 0, 2 and 4 stand in the first, 1 and 3 in the second.
  expect((await seen()).map(text => text.split(' at ')[0]), 'two columns are filled in turn').toEqual(['0 0', '2 2', '4 4', '1 1', '3 3'])
})
