/*
 * Drives the chat page's input bar in a real browser, with a keyboard imitated by shrinking the
 * viewport. openChat walks to one chat and returns the helpers that the tests share; given
 * plugInKeyboard as its prepare step, it also gets the imitated keyboard. From there the tests
 * tap, type and compose as a person would, and read focus, heights and sent messages back from the
 * page. The keyboard has to be plugged in before the app's own scripts run, because it replaces
 * setTimeout.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openApp } from './app'

const KEYBOARD = 290

/** How much slower the app's timers run, because a busy machine has a slower keyboard than any phone. */
const SLOWDOWN = 4

/** A keyboard like a phone's: it comes and goes with the focus, a little late, and takes its room from the page. */
async function plugInKeyboard(page: Page) {
  // The page can't resize its own viewport, so this function runs in the test process and is
  // called from the page. An open keyboard leaves 812 - 290 = 522 pixels.
  await page.exposeFunction('moveKeyboard', (up: boolean) => page.setViewportSize({ width: 375, height: 812 - (up ? KEYBOARD : 0) }))
  await page.addInitScript(slowdown => {
    // The native timer is kept before it is replaced: the replacement calls it, and the keyboard's
    // own 150 ms are not stretched along with the app's timers.
    const later = setTimeout
    Object.assign(window, { setTimeout: (act: () => void, ms = 0) => later(act, ms * slowdown) })
    const isWriting = () => document.activeElement instanceof HTMLTextAreaElement
    // The focus is read when the timer fires, not when the event comes. If it leaves the field and
    // returns at once, both timers find it in the field, and the keyboard stays up instead of
    // flickering.
    const follow = () => later(() => (window as any).moveKeyboard(isWriting()), 150)
    addEventListener('focusin', follow)
    addEventListener('focusout', follow)
  }, SLOWDOWN)
}

async function openChat(prepare?: (page: Page) => Promise<unknown>) {
  const app = await openApp({ prepare, loggedIn: true })
  const { page, tap, context } = app
  await tap('聊天')
  await tap('阿泽')
  const field = page.locator('textarea')
  await field.waitFor()
  // The page is in the document before it has come to rest, so taps wait for the class that says
  // so.
  await page.waitForSelector('[data-route="/chat/detail"].settled')
  const button = (name: string) => page.locator('.composer').getByRole('button', { name, exact: true })
  const said = (text: string) => page.locator('.list').getByText(text, { exact: true })
  const hasFocus = () => field.evaluate(el => el === document.activeElement)
  // The DevTools session is there for the composition events of an input method, which
  // Playwright's keyboard doesn't offer.
  return { ...app, field, button, said, hasFocus, keys: await context.newCDPSession(page) }
}

test('keyboard and panels take each other’s place, and the input bar stands still', async () => {
  const { page, field, button, hasFocus } = await openChat(plugInKeyboard)
  await field.tap()
  await expect.poll(() => page.evaluate(() => innerHeight)).toBe(812 - KEYBOARD)
  await page.evaluate(() => {
    // A set holds equal frames once, so a bar that stands still leaves a single entry, however
    // many frames were drawn.
    const frames = new Set<string>()
    const bar = document.querySelector('.composer .bar')!
    const panels = () => ['.emojis', '.tiles'].map(name => document.querySelector(`.composer ${name}`)?.checkVisibility() ?? false)
    const look = () => {
      // Each entry joins the bar's lower edge with whether anything is open beneath it. One frame
      // with neither keyboard nor panel would add an entry ending in false, even if the bar hadn't
      // moved.
      frames.add(`${bar.getBoundingClientRect().bottom} ${innerHeight < 812 || panels().includes(true)}`)
      requestAnimationFrame(look)
    }
    look()
    Object.assign(window, { frames, panels })
  })
  const shown = async () => [await hasFocus(), ...await page.evaluate(() => [innerHeight < 812, ...(window as any).panels()])]
  // Each row is a button and what must be open after its tap: keyboard, emojis, tiles. The order
  // matters, since each tap starts from the state that the row before has left.
  for (const [name, keyboard, emojis, tiles] of [
    ['表情', false, true, false], ['更多', false, false, true], ['表情', false, true, false], ['键盘', true, false, false], ['更多', false, false, true],
  ] as const) {
    await button(name).tap()
    // The keyboard's value stands twice because focus and viewport height must agree. After 键盘
    // this is [true, true, false, false].
    await expect.poll(shown, { message: name }).toEqual([keyboard, keyboard, emojis, tiles])
  }
  await field.tap()
  // This wait runs in the test process at normal speed, so it is multiplied itself: 2800 ms here
  // cover what the app has planned for 700 ms.
  await page.waitForTimeout(700 * SLOWDOWN)            // also what would happen late
  // One entry, 522 true, means that the lower edge stayed at 522 through all changes and that the
  // room below was filled in every frame looked at.
  expect(await page.evaluate(() => [...(window as any).frames])).toEqual([`${812 - KEYBOARD} true`])
  expect(await shown()).toEqual([true, true, false, false])
})

test('emojis go in at the caret, and only a finished word is sent', async () => {
  const { page, field, button, said, hasFocus, keys } = await openChat()
  // Nine lines and the empty one after them make the text long, with the caret at its end. The sum
  // polled below is 0 only where the field is scrolled fully down.
  await field.fill('一行\n'.repeat(9))
  await button('表情').tap()
  for (let i = 0; i < 12; i++) await page.locator('.emojis').getByText('😀').tap()
  await expect.poll(() => field.evaluate(el => el.scrollTop + el.clientHeight - el.scrollHeight), { message: 'the caret is in sight' }).toBe(0)

  await field.fill('早上好')
  // Filling the field focuses it, which closes the panel. Without this wait the next tap on 表情
  // could meet a panel that is still open.
  await page.locator('.emojis').waitFor({ state: 'hidden' })
  // Position 2 lies between 上 and 好. With the panel open the field has no focus, so the app must
  // still know this place, and must move it on by two code units for each emoji, from 2 to 4 to 6.
  await field.evaluate((el: HTMLTextAreaElement) => el.setSelectionRange(2, 2))
  await button('表情').tap()
  expect(await hasFocus()).toBe(false)
  for (const emoji of ['😀', '😍']) await page.locator('.emojis').getByText(emoji).tap()
  await expect.poll(() => field.inputValue()).toBe('早上😀😍好')

  await button('键盘').tap()
  await page.keyboard.type('，')
  // Both selection values are 6, the length of the composed text, which puts the caret behind it.
  await keys.send('Input.imeSetComposition', { text: 'ni hao', selectionStart: 6, selectionEnd: 6 })
  // Enter belongs to the input method while it composes. The text must still be in the field
  // afterwards, neither sent nor broken into a new line.
  await keys.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 13 })    // chooses a word
  expect(await field.inputValue()).toBe('早上😀😍，ni hao好')
  // Inserting text ends the composition and replaces ni hao with the chosen word. From here on
  // Enter is the app's again: with Shift it breaks the line, alone it sends.
  await keys.send('Input.insertText', { text: '你' })
  await page.keyboard.press('Shift+Enter')
  await page.keyboard.press('Enter')
  await said('早上😀😍，你\n好').waitFor()
  expect([await field.inputValue(), await hasFocus()]).toEqual(['', true])

  await keys.send('Input.imeSetComposition', { text: 'hello', selectionStart: 5, selectionEnd: 5 })
  await button('发送').tap()                            // many keyboards compose until a space comes
  await said('hello').waitFor()
  // Typing on shows that the composition ended with the sending. Anything left of hello would
  // stand before again.
  await page.keyboard.type('again')
  expect([await field.inputValue(), await hasFocus()]).toEqual(['again', true])
})

test('an answered message stays above the keyboard, which opens for it', async () => {
  const { page, world, said, tap, hasFocus } = await openChat(plugInKeyboard)
  const [me, other] = [world.people[0]!, world.people.find(({ nickname }) => nickname === '阿泽')!]
  for (let i = 1; i <= 30; i++) world.im.send(`mch_${other.id}`, `app_${me.id}`, `第${i}句`)
  await said('第30句').waitFor()
  const readFurtherUp = async () => {
    // The list counts from its newest end, so older messages lie at negative offsets.
    await page.locator('.list').evaluate(list => { list.scrollTop = -500 })
    await page.waitForTimeout(300)
  }
  await readFurtherUp()
  const seen = await page.locator('.list').evaluate(list => {
    const { top, bottom } = list.getBoundingClientRect()
    // Only rows that lie wholly inside the list count. The first and last of them are the hard
    // cases, as the keyboard will take 290 pixels from the room they stand in.
    const rows = [...list.querySelectorAll('.row')].filter(row => row.getBoundingClientRect().top > top && row.getBoundingClientRect().bottom < bottom)
    return [rows[0]!, rows.at(-1)!].map(row => row.textContent!.match(/第\d+句/)![0])
  })
  for (const text of seen) {
    // Answering moves the list, so both rounds begin from the same place.
    await readFurtherUp()
    await said(text).dispatchEvent('contextmenu')
    await tap('引用')
    await expect.poll(() => page.evaluate(() => innerHeight)).toBe(812 - KEYBOARD)
    await page.waitForTimeout(300)
    const list = (await page.locator('.list').boundingBox())!
    const { y, height } = (await said(text).boundingBox())!
    expect([await hasFocus(), y >= list.y, y + height <= list.y + list.height], text).toEqual([true, true, true])
    // Giving up the focus lets the keyboard go. The next round must start at the full 812, or its
    // wait for the opened keyboard would pass at once.
    await page.evaluate(() => (document.activeElement as HTMLElement).blur())
    await expect.poll(() => page.evaluate(() => innerHeight)).toBe(812)
  }
})

test('a phrase is sent with one tap, a picture after a look at it', async () => {
  const { page, top, field, button, said, tap, see } = await openChat(page => page.route('**/im/phrases', route => route.fulfill({
    json: { code: 200, data: [{ id: 1, content: '还招人吗？' }, { id: 2, content: '/sandbox/picture/beach-750x500.svg', contentType: 'image' }] },
  })))
  await field.fill('写到一半')
  await button('常用语').tap()
  await tap('还招人吗？')
  await said('还招人吗？').waitFor()
  expect([await field.inputValue(), await said('写到一半').count()]).toEqual(['写到一半', 0])

  // A sent picture may be shown from a local blob or from its address, so either counts.
  const pictures = page.locator('.list img[src*="blob:"], .list img[src*="beach"]')
  await button('常用语').tap()
  const phrase = page.locator('.phrase').last()
  await phrase.tap()
  // Closing the picture's large view leads back to the phrases and must send nothing.
  await top.getByRole('button', { name: '关闭', exact: true }).tap()
  await see('管理').waitFor()
  expect(await pictures.count()).toBe(0)
  // Until the closed view has left the document it could still catch the next tap.
  await page.locator('.leaving').waitFor({ state: 'detached' })
  await phrase.tap()
  await tap('发送')
  await pictures.waitFor()
  await see('管理').waitFor({ state: 'detached' })
})
