/*
 * Runs the help controllers against the app that `startApp` sets up, and checks when tabs load,
 * what a failure leaves behind and how ids are read. `openHelp` and `openQuestion` open a page on
 * the stack and attach its controller. `obstruct` has to come before the step that sends the
 * request; it spoils one request, so the retry after it succeeds without any clean-up.
 */
import { afterAll, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import { AuditFaqController } from './audit-faq-controller'
import { FaqController } from './faq-controller'
import { FaqDetailController } from './faq-detail-controller'
import { FaqListItem } from './faq-item'

afterAll(stopServers)

async function openHelp() {
  const app = await startApp()
  await app.signIn()
  stack.replaceAll('/main')
  const c = locator.share(FaqController, stack.open('/help'))
  // Matching the end of the line leaves out the request for `/faq/tabs`.
  const asked = () => app.world.log.filter(line => line.endsWith('/faq/tab')).length
  return { ...app, c, asked }
}

async function openQuestion(id: string) {
  const c = locator.use(FaqDetailController, stack.open('/faq_detail', id))
  // Read before the first wait, so it holds what the list supplied and not what the back end
  // answered.
  const atOnce = c.question
  await expect.poll(() => c.failed || c.answer).toBeTruthy()
  return { c, atOnce }
}

test('each tab loads once, when it is first chosen; one that fails can be tried again', async () => {
  const { c, asked } = await openHelp()
  // `tabs` is set only after the first tab has loaded, so its single request is already counted
  // below.
  await expect.poll(() => c.tabs?.length).toBeGreaterThan(2)
  const [first, second, third] = c.tabs!.map(({ questions }) => questions)
  expect([first!.items.length > 0, asked()]).toEqual([true, 1])

  // The delay keeps the third tab loading while it is chosen again. Tab 0 is loaded already, so
  // four choices add one request and the count goes from 1 to 2.
  await obstruct('/faq/tab', { ms: 50 })
  for (const index of [2, 0, 2, 0]) c.selectTab(index)
  await expect.poll(() => third!.items.length).toBeGreaterThan(0)
  expect(asked()).toBe(2)

  await obstruct('/faq/tab')
  c.selectTab(1)
  await expect.poll(() => second!.shown.failed).toBe(true)
  await second!.shown.onRefresh()
  expect([second!.shown.failed, second!.items.length > 0]).toEqual([false, true])
})

test('without the names of the tabs nothing is shown but the failure; another try loads all', async () => {
  const { c } = await openHelp()
  await expect.poll(() => c.tabs).toBeDefined()
  await obstruct('/faq/tabs')
  // A fresh controller on the same page has to ask for the names again; the first one has them
  // already.
  const again = locator.use(FaqController, stack.top!)
  await expect.poll(() => again.failed).toBe(true)
  await again.loadTabs()
  expect([again.failed, again.tabs![0]!.questions.items.length > 0]).toEqual([false, true])
})

test('a listed question is there at once, also while its answer fails; any other comes with its answer', async () => {
  const { c } = await openHelp()
  await expect.poll(() => c.tabs).toBeDefined()
  const { id, question } = c.tabs![0]!.questions.items[0]!
  // With no data the load throws before it assigns anything, so the question taken from the list
  // survives.
  await obstruct(`/faq/detail/${id}`, { reply: { data: null } })
  const listed = await openQuestion(id)
  expect([listed.atOnce, listed.c.failed, listed.c.question]).toEqual([question, true, question])
  await listed.c.loadDetail()
  expect([listed.c.failed, listed.c.answer]).toEqual([false, expect.stringContaining('报名')])

  const other = await openQuestion('20')
  expect([other.atOnce, other.c.question]).toEqual(['', expect.stringMatching(/？$/)])
  // Put into the address as it is, this id would lead from `/faq/detail/../tabs` to the list of
  // tabs, which does answer. The failure shows that it stays an id.
  expect((await openQuestion('../tabs')).c.failed).toBe(true)
})

// 9007199254740993 is 2^53 + 1, which a JavaScript number can't hold; as a bigint it keeps its
// last digit. What is no integer falls back to '0'.
test.each([[12, '12'], ['12', '12'], [9007199254740993n, '9007199254740993'], [1.5, '0'], ['x', '0'], [undefined, '0']])('a question’s id %s is read as %s', (id, read) => {
  expect(FaqListItem.fromJson({ id })).toEqual({ id: read, question: '' })
})

test('a merchant’s questions come from the merchant’s back end; a failure is no empty list', async () => {
  const { storage, world, person } = await startApp()
  await storage.setString('xj_current_identity', 'merchant')
  await storage.setString('xj_merchant_access_token', world.signIn(person, 'merchant').accessToken)
  await obstruct('/dict/audit_faq')
  const { faqItems } = locator.use(AuditFaqController, stack.open('/merchant/faq'))
  await expect.poll(() => faqItems.shown.failed).toBe(true)
  // A question whose answer is null stays in the list with an empty one, and its id '1' is its
  // place.
  await obstruct('/dict/audit_faq', { reply: { dictValue: null } })
  await faqItems.refresh()
  expect(faqItems.items.length).toBeGreaterThan(3)
  expect(faqItems.items[1]).toEqual({ id: '1', question: '项目为什么被退回？', answer: '' })
})
