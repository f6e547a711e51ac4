/*
 * Checks how a stack of layers opens, closes, replaces and orders pages, sheets and dialogs, with
 * empty objects as views because nothing is rendered. Each test starts from a new stack with four
 * routes and `/main` open, so what it adds lies above that page. The tests act through the stack
 * or through the handles it returns, then compare the layers that are left and the promised
 * results.
 */
import { beforeEach, expect, test } from 'vitest'
import { Stack } from './stack'

let stack: Stack<Record<string, unknown>>
const names = () => stack.layers.map(layer => layer.name || layer.kind)

beforeEach(() => {
  stack = new Stack()
  // The fallback has to be in the table itself, since `makePage` reads its view from there.
  stack.useRoutes(Object.fromEntries(['/main', '/a', '/b', '/unmatched'].map(name => [name, { view: {} }])), '/unmatched')
  stack.open('/main')
})

test('a layer answers what it was closed with; left by other means, nothing', async () => {
  const [closed, back, replaced] = [stack.open('/a'), stack.open('/b'), stack.show('sheet', {})]
  const newcomer = stack.replaceTop('/a')
  expect(await replaced.result).toBeUndefined()
  newcomer.close()
  expect(stack.back()).toBe(true)
  closed.close('answer')
  // The layer has left the stack already, so `change` finds nobody to answer and the first answer
  // stands.
  closed.close('again')
  expect([await closed.result, await back.result]).toEqual(['answer', undefined])
  expect(names()).toEqual(['/main'])
})

test('the back key never closes the lowest layer, nor one that refuses', () => {
  expect(stack.back()).toBe(false)
  const page = stack.open('/a')
  const allow = page.guard(() => false)
  expect([stack.back(), page.goBack()]).toEqual([false, false])
  allow()
  expect(stack.back()).toBe(true)
  expect(names()).toEqual(['/main'])
})

test('guards add up: the newest is asked first, and a refusal keeps the others out of it', () => {
  const page = stack.open('/a')
  const asked: string[] = []
  // `push` returns the new length, at least 1, so the guard notes its name and then answers
  // `allows`.
  const guard = (name: string, allows: boolean) => page.guard(() => Boolean(asked.push(name)) && allows)
  const ends = [guard('form', true), guard('menu', false)]
  expect([stack.back(), asked.splice(0)]).toEqual([false, ['menu']])
  ends[1]!()
  expect([stack.back(), asked]).toEqual([true, ['form']])
})

test('closing goes by handle: what lies above stays', async () => {
  const lower = stack.open('/a')
  stack.open('/b')
  stack.show('dialog', {})
  lower.close('taken out')
  expect(await lower.result).toBe('taken out')
  expect(names()).toEqual(['/main', '/b', 'dialog'])
  expect([stack.top?.kind, stack.route]).toEqual(['dialog', '/b'])
})

test('a page without a route is a page like others', () => {
  const page = stack.show('page', {}, { url: 'a.mp4' }, { motion: 'fade' })
  expect([stack.page === page, stack.route, page.motion, page.args]).toEqual([true, '', 'fade', { url: 'a.mp4' }])
  page.settled = true
  expect(stack.covered.map(layer => layer.name)).toEqual(['/main'])
})

test('a page that lets what lies under it show through still has it rest', () => {
  stack.useRoutes({ '/main': { view: {} }, '/a': { view: {} }, '/b': { view: {}, seeThrough: true }, '/unmatched': { view: {} } }, '/unmatched')
  for (const name of ['/a', '/b']) stack.open(name).settled = true
  const look = () => [stack.hidden.length, stack.covered.length]
  // `/a` at index 1 is the highest settled page that isn't see-through, so 1 layer is hidden; `/b`
  // at index 2 covers 2.
  expect(look()).toEqual([1, 2])
  stack.open('/a').settled = true
  expect(look()).toEqual([3, 3])
})

test('replaceAll answers every waiting opener and tells of the new page', async () => {
  const waiting = [stack.open('/a'), stack.show('dialog', {})]
  const pushed: string[] = []
  stack.pushed.listen(layer => pushed.push(layer.name))
  stack.replaceAll('/main', { fromLogout: true })
  expect(await Promise.all(waiting.map(layer => layer.result))).toEqual([undefined, undefined])
  expect([names(), pushed, stack.top?.args]).toEqual([['/main'], ['/main'], { fromLogout: true }])
})

test('a layer that stays lies over every new page', () => {
  const update = stack.show('dialog', {}, {}, { stays: true })
  const sheet = stack.show('sheet', {})
  const page = stack.replaceAll('/main')
  // `update` was opened before the sheet and the new page, yet ends on top: `change` puts layers
  // that stay last.
  expect(stack.layers).toEqual([page, update])
  expect(stack.layers).not.toContain(sheet)
  const detail = stack.open('/a')
  expect(stack.layers).toEqual([page, detail, update])
  update.close()
})

// `constructor` is found on every plain object's prototype; only the own-key check in `makePage`
// sends it to the fallback.
test.each(['/nowhere', 'constructor', ''])('the unknown route "%s" opens the fallback', name => {
  expect(stack.open(name).name).toBe('/unmatched')
})

// Lists and null are objects to `typeof`, yet count as no arguments.
test.each([[undefined, {}], [7, {}], ['picture.png', {}], [[1], {}], [null, {}], [{ id: 1 }, { id: 1 }]])(
  'a page opened with %j has the arguments %j', (value, args) => {
    const page = stack.open('/a', value)
    expect([page.value, page.args]).toEqual([value, args])
  })
