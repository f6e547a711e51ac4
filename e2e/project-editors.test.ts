/*
 * Checks the sheets in which a merchant edits the contacts and automatic replies of a project,
 * above all sorting by finger. `drag` leaves the finger down and returns the function that lifts
 * it, so a test can look at the order on screen, or let something else happen, before the drop.
 * The starting data is written straight into `world` before a sheet opens, and the same project
 * object is read afterwards to see what was stored.
 */
import type { CDPSession, Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { addPicture } from './add-picture'
import { openApp } from './app'

/** Drags one thing to another's place with a finger. */
async function drag(session: CDPSession, from: Locator, to: Locator) {
  const middle = async (of: Locator) => {
    const { x, y, width, height } = (await of.boundingBox())!
    return { x: x + width / 2, y: y + height / 2 }
  }
  // Both places are measured before the touch, as rows shift once one of them moves.
  const [start, end] = [await middle(from), await middle(to)]
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number, y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', start)
  // The finger keeps the x of its start and covers the height in ten even steps.
  for (let step = 1; step <= 10; step++) await touch('touchMove', { x: start.x, y: start.y + (end.y - start.y) * step / 10 })
  return () => touch('touchEnd')
}

const repliesOf = (...contents: string[]) => contents.map((content, index) => ({ id: 900 + index, replyType: 'text' as const, content, enabled: true }))

test('a merchant adds a contact, switches it off and puts a reply first; both stand when the sheets open again', async () => {
  const phone = await openApp({ asMerchant: true })
  const { page, context, world, see, field, tap, settled } = phone
  const project = world.projects.byId(1006)
  project.contacts = []
  project.autoReplies = repliesOf('先看介绍', '工作日回复', '周末休息')
  await tap('项目')
  const open = async (sheet: '联系方式' | '自动回复') => {
    await page.locator('.project', { hasText: project.title }).getByLabel('更多操作').tap()
    await settled()
    await tap(sheet)
    await settled()
  }
  const close = async () => {
    await tap('关闭')
    await settled()
  }

  await open('联系方式')
  await tap('添加微信')
  await field('请输入微信号').fill('aze_work')
  await tap('确定')
  await see('aze_work').waitFor()
  // The project began without contacts, so there is just one switch; with two, Playwright would
  // refuse the tap as ambiguous.
  const isOn = page.getByRole('switch')
  await isOn.tap()
  await close()
  await open('联系方式')
  await see('aze_work').waitFor()
  expect(await isOn.getAttribute('aria-checked')).toBe('false')
  await close()

  const replies = () => page.locator('.layer:last-child li p').allTextContents()
  await open('自动回复')
  await see('周末休息').waitFor()
  const handles = page.getByLabel('拖动排序')
  // The third reply goes to the first place. The screen shows the new order while the finger is
  // still down; the stored one is looked at after `drop`.
  const drop = await drag(await context.newCDPSession(page), handles.nth(2), handles.first())
  await expect.poll(async () => (await replies())[0]).toBe('周末休息')
  await drop()
  await expect.poll(() => project.autoReplies!.map(({ content }) => content)).toEqual(['周末休息', '先看介绍', '工作日回复'])
  await close()
  await open('自动回复')
  await see('周末休息').waitFor()
  expect(await replies()).toEqual(['周末休息', '先看介绍', '工作日回复'])

  await tap('添加图片回复')
  // A screenshot is a ready PNG. Comparing its bytes with the stored file shows that it was not
  // scaled or encoded anew.
  const picked = await page.screenshot()
  await addPicture(phone, '上传二维码', { name: 'a.png', mimeType: 'image/png', buffer: picked })
  await tap('确定')
  await expect.poll(() => project.autoReplies!.length).toBe(4)
  const sent = await page.request.get(project.autoReplies![3]!.content)
  expect(picked.equals(await sent.body()), 'the picture as it was picked').toBe(true)
})

test('the reply that a finger holds is the one that moves, also when an earlier order is refused meanwhile', async () => {
  const { page, context, world, see, tap, settled } = await openApp({ asMerchant: true })
  const project = world.projects.byId(1006)
  project.autoReplies = repliesOf('a', 'b', 'c', 'd')
  await tap('项目')
  await page.locator('.project', { hasText: project.title }).getByLabel('更多操作').tap()
  await settled()
  await tap('自动回复')
  await see('d').waitFor()
  await settled()
  // The lifted row is left out because it comes on top of the list: four letters are expected even
  // while a finger holds one.
  const shown = async () => (await page.locator('.layer:last-child .row:not(.lifted) p').allTextContents()).join('')
  const handles = page.getByLabel('拖动排序')
  const session = await context.newCDPSession(page)

  let refuse!: () => void
  const refusal = new Promise<void>(resolve => { refuse = resolve })
  // Holds the first sort request until `refuse` is called and then fails it. With `times: 1` the
  // request after the second drop goes through.
  await page.route('**/sort', async route => {
    await refusal
    await route.fulfill({ status: 500 })
  }, { times: 1 })
  const dropFirst = await drag(session, handles.nth(2), handles.first())
  await expect.poll(shown).toBe('cabd')
  await dropFirst()
  await settled()
  // The screen shows c, a, b, d, so the second handle is that of a; moved to the fourth place it
  // gives c, b, d, a.
  const drop = await drag(session, handles.nth(1), handles.nth(3))
  await expect.poll(shown).toBe('cbda')
  // Waiting starts before the refusal, so that a message which soon goes away is not missed.
  const told = see('没有收到答复，可能已经生效').waitFor()
  refuse()
  await told
  await drop()
  // What is stored holds both moves, although the request for the first one was refused.
  await expect.poll(() => project.autoReplies!.map(({ content }) => content).join('')).toBe('cbda')
  expect(await shown()).toBe('cbda')
})
