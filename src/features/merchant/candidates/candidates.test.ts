/*
 * Plays a merchant who works with applicants, viewers and talents, against a sandbox whose world
 * the tests read and change directly. open() starts the app, fills the purse and waits for the
 * first page, and the tests then call the controllers and look at their state, the layer stack,
 * the toast and the sandbox's log. A call that puts up a dialog is kept as a promise and awaited
 * only after answer() has closed the dialog, because it can't end before that. obstruct()
 * interferes with requests to a path, so it has to come before the step that it is meant for.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { computed } from 'vue'
import { Completer } from '@/core/completer'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { AuthService } from '@/services/account/auth-service'
import { currentIdentity } from '@/services/account/identity'
import { switchToUser } from '@/services/account/identity-switch'
import { settings } from '@/settings'
import { obstruct } from '@/testing/obstruct'
import { quiet, stopServers } from '@/testing/start-app'
import { startMerchant } from '@/testing/start-merchant'
import { tellOfApplication } from '../../../../sandbox/conversations/cards'
import { MerchantMainController } from '../merchant-main-controller'
import { CandidatesController } from './candidates-controller'
import { ContactController } from './contact-controller'
import { ProjectCandidatesController } from './project-candidates-controller'
import { applyModeText } from './texts'
import { VisitorListController } from './visitor-list-controller'

afterAll(stopServers)
afterEach(() => {
  // A frozen date or a replaced performance.now() would otherwise reach into the next test.
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** The candidates tab of 阿泽, who has so many cards of each kind. */
async function open({ cards = 2, verified = true, crowd = false } = {}) {
  const app = await startMerchant({ verified })
  const { world, person } = app
  const purse = world.ledger.of('merchant', person)
  // Both kinds of card get the same number, so the tests that run once per kind can expect the
  // same counts.
  purse.move({ what: 'gift', belongsTo: 'the test', changes: { unlock_card: cards, contact_card: cards } })
  // The crowd has to be there before the controller is made, which asks for its first page by
  // itself.
  if (crowd) await fetch(`${settings.webHost}/sandbox/control`, { method: 'POST', body: JSON.stringify({ applicants: person.phone }) })
  const main = locator.put(MerchantMainController)
  const c = locator.use(CandidatesController, stack.page!)
  // Without these waits a request from the opening could use up a spy or an obstacle that a test
  // sets for its own step.
  await expect.poll(() => c.applicants.pages).toBe(1)
  await quiet()
  return { ...app, purse, main, c }
}
/**
 * A function, so that expect.poll() reads the toast anew each time.
 */
const toast = () => currentToast.value?.text
/** What the dialog on top says, which then gets its answer. */
async function answer(confirms: boolean) {
  await expect.poll(() => stack.top?.args.content).toBeTruthy()          // a cover that says to wait has none
  // The text is taken before the layer closes, since another may be on top afterwards.
  const { content } = stack.top!.args
  stack.top!.close(confirms)
  return content
}
const asked = (value: string) => ({ project: { value, text: '' } })
const ids = (list: { items: readonly { id: string }[] }) => list.items.map(({ id }) => id)

// Without a type the price decides: 12.5 is named in points, 0 is not. Type 3 names its points
// even at 0, while the texts for 1, 2 and 4 leave out the price of 3.
test.each([
  [null, 0, ''], [null, 12.5, '模式: 消耗 12.5 点'], [1, 3, '模式: 免费项目'], [2, 3, '模式: 置顶卡'], [3, 0, '模式: 消耗 0 点'], [4, 3, '模式: 按次'], [9, 3, ''], [-1, 3, ''],
])('an application with the billing %s at %s reads "%s"', (deductionType, applyPrice, text) => {
  expect(applyModeText({ deductionType, applyPrice })).toBe(text)
})

// Unless days are picked, the range goes from seven days ago to the end of today: 8 May gives 1 to
// 8 May, and 3 March 2024 gives 25 February, across a leap day. Picked days win over the clock.
test.each([
  ['2024-05-08T15:00', undefined, '', { startTime: '2024-05-01 00:00:00', endTime: '2024-05-08 23:59:59' }],
  ['2024-03-03T00:00', undefined, '7', { startTime: '2024-02-25 00:00:00', endTime: '2024-03-03 23:59:59', projectId: '7' }],
  ['2024-05-08T23:59', { start: '2023-01-31', end: '2023-02-01' }, '', { startTime: '2023-01-31 00:00:00', endTime: '2023-02-01 23:59:59' }],
])('at %s, with %j picked, the project "%s" is asked for by %j', async (now, picked, projectId, expected) => {
  const { c } = await open()
  // Only Date is faked. Real timers have to go on, or the requests and polls that rely on them
  // would hang.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(now) })
  Object.assign(c, { picked, ...asked(projectId) })
  const get = vi.spyOn(ApiClient.merchant, 'get')
  await c.search()
  expect(get).toHaveBeenCalledWith('/merchant/apply/list', { current: 1, size: 10, ...expected })
})

test('the days that are shown are those that were asked for, also after midnight', async () => {
  const { c } = await open()
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-02-29T23:59') })
  await c.search()
  // A computed value is kept until something reactive that it has read changes, and the clock is
  // not reactive. So a search itself has to move the range: on 29 February it starts on the 22nd,
  // on 1 March on the 23rd.
  const shown = computed(() => c.dates)
  expect(shown.value).toEqual({ start: '2024-02-22', end: '2024-02-29' })
  vi.setSystemTime(new Date('2024-03-01T00:01'))
  expect(shown.value.end).toBe('2024-02-29')
  await c.search()
  expect(shown.value).toEqual({ start: '2024-02-23', end: '2024-03-01' })
})

test('thousands of applicants come page by page, each once, for what the first page was asked for', async () => {
  const { c, world, person } = await open({ crowd: true })
  for (let page = 1; page < 30; page++) {
    // A newcomer can push the others one place on, so that the next page repeats the last row of
    // the one before. The Set below would then be smaller than the list.
    world.projects.applications.unshift({ ...world.projects.applications[0]!, id: 90_000 + page, time: Date.now() })        // somebody new each time
    // The choice changes without a search, so the pages that follow must keep to the question of
    // the first one.
    Object.assign(c, asked('1'))
    await c.applicants.loadMore()
  }
  // One page came with open() and 29 with the loop. At ten rows each that makes 300, and one
  // repeat per newcomer would still leave 271, hence the bound of 250.
  expect([c.applicants.pages, new Set(ids(c.applicants)).size]).toEqual([30, c.applicants.items.length])
  expect(c.applicants.items.length).toBeGreaterThan(250)

  // The first search is held up so that the second overtakes it. Its late answer must not replace
  // the newer one.
  await obstruct('/apply/list', { ms: 100 })
  const overtaken = c.search()
  const [, ...others] = world.projects.of(person.id)
  // No days are picked, so only the last seven count. Somebody who applied within five days keeps
  // the expected list from being empty, and an application without a time counts as old.
  const project = others.find(other => world.projects.applicationsTo(other).some(({ time = 0 }) => time > Date.now() - 5 * 86_400_000))!
  Object.assign(c, asked(String(project.id)))
  await c.search()
  await overtaken
  expect(new Set(c.applicants.items.map(({ projectTitle }) => projectTitle))).toEqual(new Set([project.title]))

  await obstruct('/apply/list')
  Object.assign(c, asked(''))
  await c.search()
  // A list that failed to load must not claim that there are no applicants.
  expect([c.shownApplicants.failed, c.isEmpty]).toEqual([true, false])
})

// Each reply has the code of a success but data that can't be read as a page: a number, nothing,
// and a record that is no object.
test.each([7, null, { records: [7] }])('applicants who come as %j take nobody off the page', async data => {
  const { c } = await open()
  const before = ids(c.applicants)
  await obstruct('/apply/list', { reply: { code: 200, data } })
  await c.refreshAll()
  expect([ids(c.applicants), c.isEmpty]).toEqual([before, false])
})

test('a chosen tab is fresh, and begins with the applicants', async () => {
  const { c, main, world, person } = await open()
  const [project] = world.projects.of(person.id)
  // The other tab is chosen before leaving, so that the return to tab 0 can only come from
  // main.show().
  c.switchTab(1)
  main.show('mine')
  world.projects.applications.push({ id: 90_000, person: world.people[5]!, project: project!, time: Date.now() })
  project!.title = '新的标题'
  main.show('candidates')
  await expect.poll(() => [c.currentTab, c.applicants.items[0]?.id]).toEqual([0, '90000'])
  // Not awaited, because it goes on only when the sheet gets its answer.
  void c.pickProject()
  await expect.poll(() => stack.top?.kind).toBe('sheet')
  expect(stack.top!.args.options).toContainEqual({ value: String(project!.id), text: '新的标题' })
  stack.top!.close(String(project!.id))
  await expect.poll(() => [c.projectTitle, c.applicants.items.every(({ projectId }) => projectId === String(project!.id))]).toEqual(['新的标题', true])

  // A chosen project that is gone stays chosen, title and all. The list is then empty and doesn't
  // fall back to the applicants of other projects.
  world.projects.all.splice(world.projects.all.indexOf(project!), 1)
  main.show('candidates')
  await quiet()
  expect([c.projectTitle, c.applicants.items]).toEqual(['新的标题', []])
})

test('who has just applied comes into the list by themselves; to whoever has scrolled, once they are back at the top', async () => {
  const { c, world, person, phone } = await open({ crowd: true })
  // The sandbox sends its message to this chat user, so the phone has to be signed in before
  // anybody applies.
  await expect.poll(() => phone.imUser).toBe(`mch_${person.id}`)
  const [project] = world.projects.of(person.id)
  // Without isTold no message goes out, and only the return of the app to the foreground can bring
  // the application in.
  function apply(id: number, { isTold }: { isTold: boolean }) {
    const application = { id, person: world.people[5]!, project: project!, time: Date.now() }
    world.projects.applications.push(application)
    if (isTold) tellOfApplication(world.im, application, settings.webHost)
  }
  const newest = () => c.applicants.items[0]?.id

  apply(90_001, { isTold: true })
  await expect.poll(newest).toBe('90001')
  phone.lifecycle.emit('paused')
  apply(90_002, { isTold: false })
  phone.lifecycle.emit('resumed')
  await expect.poll(newest).toBe('90002')

  // With two pages loaded and the list scrolled down, a refresh would pull the rows from under the
  // reader, so the newcomer has to wait for the top.
  await c.applicants.loadMore()
  c.applicants.scrolled(900)
  apply(90_003, { isTold: true })
  // A poll would succeed at once here, before the message could have done anything. To show that
  // nothing happens the test must let everything settle first.
  await quiet()
  expect([newest(), c.applicants.pages]).toEqual(['90002', 2])
  c.applicants.scrolled(0)
  await expect.poll(newest).toBe('90003')
})

/**
 * A row holds the controller's property, the card that it costs, the name by which the sandbox's
 * meet() knows the act, and the word in the toasts.
 */
const kinds = [
  ['viewers', 'unlock_card', 'unlock', '解锁'],
  ['talents', 'contact_card', 'contact', '联系'],
] as const

test.each(kinds)('of the %s each comes once, also when some are met between two pages', async (kind, _, __, word) => {
  const { c, purse, world, person } = await open({ cards: 5 })
  const customers = c[kind]
  customers.load()
  await expect.poll(() => customers.strangers.pages).toBe(1)
  const [met] = customers.strangers.items
  const isDone = customers.meet(met!)
  expect(await answer(true)).toContain('消耗1张')
  expect([await isDone, toast()]).toEqual([true, `${word}成功`])
  // The list has become one shorter by now. Pages counted by position could skip somebody at the
  // seam, whereas these go on from a cursor.
  while (customers.strangers.hasMore) await customers.strangers.loadMore()

  const all = world.customers[kind](person).map(({ person: { id } }) => String(id))
  // Comparing whole lists in order shows gaps and repeats alike.
  expect(customers.strangers.items.map(({ userId }) => userId)).toEqual(all.filter(id => id !== met!.userId))
  customers.show(true)
  await expect.poll(() => customers.known.items.map(({ userId }) => userId)).toEqual(all.filter(id => id === met!.userId))
  expect(purse.holds(customers.way.card)).toBe(4)
})

test.each(kinds)('a refusal leaves one of the %s in the list', async (kind, card, _, word) => {
  const { c, purse } = await open()
  const customers = c[kind]
  customers.load()
  await expect.poll(() => customers.strangers.pages).toBe(1)
  const before = customers.strangers.items
  const isDone = customers.meet(before[0]!)
  // The cards vanish after meet() has counted them and while its question stands. So it is the
  // spending that fails, and the merchant isn't led to the shop.
  await expect.poll(() => stack.top?.args.content).toBeTruthy()
  purse.move({ what: 'purchase', belongsTo: 'another phone', changes: { [card]: -2 } })
  await answer(true)
  expect([await isDone, toast(), customers.strangers.items]).toEqual([false, `${word}失败`, before])
})

test.each(kinds)('while cards for the %s can\'t be counted, none are offered to somebody who has some', async (kind, _, __, word) => {
  const { c } = await open()
  const customers = c[kind]
  customers.load()
  await expect.poll(() => customers.strangers.pages).toBe(1)
  // A failed count must not pass for zero, which would open the offer of cards. A page on top
  // shows that neither offer nor question came up.
  await obstruct('/remain-count')
  expect([await customers.meet(customers.strangers.items[0]!), toast(), stack.top?.kind]).toEqual([false, `${word}失败`, 'page'])
})

/** Two strangers of a kind. A card can be tried on the first, of which nobody learns whether it was spent. */
async function loseAnswer(kind: 'viewers' | 'talents') {
  const app = await open()
  const customers = app.c[kind]
  customers.load()
  await expect.poll(() => customers.strangers.pages).toBe(1)
  // One person can stand in several rows. Only the first row of each is kept, so rows of A, A and
  // B give A and B, and the second is really somebody else.
  const [first, second] = customers.strangers.items.filter(({ userId }, index, all) => all.findIndex(other => other.userId === userId) === index)
  async function meet(obstacle: object) {
    await obstruct(`/${first!.userId}`, obstacle)
    // The list of known people is where the fate of a card can be looked up. While it fails,
    // meet() can only say that it doesn't know.
    await obstruct(customers.way.known, { status: 500, times: 2 })
    const isDone = customers.meet(first!)
    await answer(true)
    expect([await isDone, toast()]).toEqual([false, UNKNOWN])
    // A failed spending starts another count in the background, which has to end here and not
    // during the next step of a test.
    await quiet()
  }
  return { ...app, customers, first: first!, second: second!, meet }
}
/**
 * The matcher takes either word and whatever name, so one value serves both kinds inside
 * toEqual().
 */
const UNKNOWN: unknown = expect.stringMatching(/^还不确定“.+”是否(解锁|联系)成功，请稍后再试$/)

test.each(kinds)('a card that has not reached one of the %s is still there, as are they, but the next has to wait until that is certain', async (kind, card, _, word) => {
  const { customers, first, second, meet, purse } = await loseAnswer(kind)
  const { items } = customers.strangers
  await meet({ status: 500 })
  // While the first card is in doubt the second person isn't even asked about: no dialog opens and
  // nobody leaves the list.
  expect([await customers.meet(second), stack.top?.kind, customers.strangers.items]).toEqual([false, 'page', items])
  // Not finding the first among the known settles nothing until time has passed. With the clock 31
  // seconds on, the same tap reports the failure and goes on to its own question.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 31_000)
  const isDone = customers.meet(second)
  await expect.poll(toast).toBe(`${word}失败：${first.nickname}`)
  await answer(true)
  // Of two cards only the one for the second person is gone.
  expect([await isDone, purse.holds(card), customers.strangers.items.includes(first)]).toEqual([true, 1, true])
})

test.each(kinds)('when the answer about one of the %s is lost, the next tap tells what became of the card, and is about whoever was tapped', async (kind, card, _, word) => {
  const { customers, first, second, meet, purse } = await loseAnswer(kind)
  // Here the back end does spend the card and only its answer goes missing.
  await meet({ lost: true })
  const isDone = customers.meet(second)
  await expect.poll(toast).toBe(`${word}成功：${first.nickname}`)
  // Both cards are used, one for each person.
  expect([await answer(true), await isDone, purse.holds(card)]).toEqual([customers.way.question, true, 0])
  expect(customers.strangers.items.map(({ userId }) => userId)).not.toContain(first.userId)
  // Unlocking a viewer puts up one more dialog before the chat, contacting a talent doesn't.
  if (kind === 'viewers') await answer(true)
  await expect.poll(() => stack.page?.args).toMatchObject({ userID: `app_${second.userId}`, showName: second.nickname })
})

test.each(kinds)('who taps the same one of the %s again spends no second card', async (kind, card) => {
  const { customers, first, meet, purse } = await loseAnswer(kind)
  await meet({ lost: true })
  // meet() first clears up the open card, finds this very person among those met, and opens them
  // without a question. One of two cards is left.
  expect([await customers.meet(first), purse.holds(card)]).toEqual([true, 1])
  // The number came with the lost answer, so the dialog can only say that they are unlocked.
  if (kind === 'viewers') expect(await answer(true)).toBe('已解锁对方联系方式')
  await expect.poll(() => stack.page?.args).toMatchObject({ userID: `app_${first.userId}` })
})

test.each(kinds)('a card bought meanwhile doesn\'t hide that one was spent on one of the %s, which every list hears', async (kind, card, _, word) => {
  const { customers, first, meet, purse } = await loseAnswer(kind)
  await meet({ lost: true })
  // A second controller of the same page, to show that the news reaches lists other than the one
  // that spent the card.
  const others = locator.use(CandidatesController, stack.page!)[kind]
  // Two cards less the spent one plus the gift make two again, so the count alone would look as if
  // nothing had been spent.
  purse.move({ what: 'gift', belongsTo: 'another phone', changes: { [card]: 1 } })
  customers.countSoon()
  await expect.poll(toast).toBe(`${word}成功：${first.nickname}`)
  await expect.poll(() => [customers, others].map(({ cardsLeft }) => cardsLeft)).toEqual([2, 2])
  expect(customers.strangers.items.map(({ userId }) => userId)).not.toContain(first.userId)
})

test.each(kinds)('one of the %s who is met in another window while the question stands here costs no second card', async (kind, _, how) => {
  const { c, world, person, purse } = await open()
  const customers = c[kind]
  customers.load()
  await expect.poll(() => customers.strangers.pages).toBe(1)
  const [first] = customers.strangers.items
  const isDone = customers.meet(first!)
  await expect.poll(() => stack.top?.args.content).toBeTruthy()
  // The count falls from 2 to 1 while 2 are expected. The check just before spending notices this,
  // finds the person among the known and sends nothing.
  world.customers.meet(how, person, purse, world.people.find(({ id }) => String(id) === first!.userId)!)
  // Taken after the other window's act, so that only requests from here are looked at.
  const before = world.log.length
  await answer(true)
  await isDone
  expect(world.log.slice(before).filter(line => line.endsWith(`/${first!.userId}`))).toEqual([])
  expect(ids(customers.strangers)).not.toContain(first!.id)
})

test('who has been to the shop can write to people also where the back end refuses to list those they know', async () => {
  const { c: { talents }, main, purse } = await open({ cards: 2 })
  talents.load()
  await expect.poll(() => talents.strangers.pages).toBe(1)
  // After the shop no count is as high as expected, which forces a look at the known people. The
  // refusal covers each such look, and the meeting must go on regardless.
  main.cardShop.left.emit()
  await obstruct(talents.way.known, { status: 403, times: 9 })
  const isDone = talents.meet(talents.strangers.items[0]!)
  expect([await answer(true), await isDone, purse.holds('contact_card')]).toEqual([talents.way.question, true, 1])
})

test('after a visit to the shop one look tells of all whom another window has met', async () => {
  const { c: { talents }, main, world, person, purse } = await open({ cards: 3 })
  talents.load()
  await expect.poll(() => talents.strangers.pages).toBe(1)
  const [first, second, third] = talents.strangers.items
  world.customers.meet('contact', person, purse, world.people.find(({ id }) => String(id) === second!.userId)!)
  main.cardShop.left.emit()
  // Three cards less the one spent elsewhere leave 2, and the first meeting looks once and expects
  // 2 from then on. Its own spending lowers both count and expectation to 1, so the next meeting
  // has no reason to look again.
  const looks: number[] = []
  for (const talent of [first!, third!]) {
    const isDone = talents.meet(talent)
    expect([await answer(true), await isDone]).toEqual([talents.way.question, true])
    looks.push(world.log.filter(line => line.includes(talents.way.known)).length)
  }
  expect([looks, talents.strangers.items.includes(second!), purse.holds('contact_card')]).toEqual([[1, 1], false, 0])
})

test('whom another window has met since the list came is written to without a card, also with none left', async () => {
  const { c, world, person, purse } = await open({ cards: 1 })
  const { talents } = c
  talents.load()
  // The single card has to be counted before the other window spends it. Only then is 0 fewer than
  // expected, and meet() looks for the person before it would offer cards.
  await expect.poll(() => [talents.strangers.pages, talents.cardsLeft]).toEqual([1, 1])
  const [first] = talents.strangers.items
  world.customers.meet('contact', person, purse, world.people.find(({ id }) => String(id) === first!.userId)!)
  await talents.meet(first!)
  await expect.poll(() => stack.page?.args).toMatchObject({ userID: `app_${first!.userId}` })
})

/** Spends a card on one of them, while the merchant does something else before the answer comes. */
async function meetWhile(kind: 'viewers' | 'talents', act: () => Promise<unknown>, lost = false) {
  const { c, world } = await open()
  const customers = c[kind]
  customers.load()
  await expect.poll(() => customers.strangers.pages).toBe(1)
  const [first] = customers.strangers.items
  // The delay leaves room for act() between the request and its answer.
  await obstruct(`/${first!.userId}`, { ms: 300, lost })
  const isDone = customers.meet(first!)
  await answer(true)
  // The request must have reached the back end first, or act() could keep the card from being
  // spent at all.
  await expect.poll(() => world.log.some(line => line.endsWith(`/${first!.userId}`))).toBe(true)
  await act()
  await isDone
}

test.each(kinds)('when the merchant goes over to the other side meanwhile, one of the %s is no business of their private self', async kind => {
  await meetWhile(kind, switchToUser)
  // The number is shown on the other side too, and confirming it leads back to the merchant's
  // chat. A talent brings nothing that would be lost, so the private side stays as it is.
  if (kind === 'viewers') expect(await answer(true)).toMatch(/^联系方式：1\d{10}$/)
  await quiet()
  expect([stack.route, currentIdentity()]).toEqual(kind === 'viewers' ? ['/merchant/chat/detail', 'merchant'] : ['/main', 'user'])
})

test.each(kinds)('over another page only the number opens that one of the %s has brought, because it shows once', async kind => {
  await meetWhile(kind, async () => stack.open('/merchant/balance'))
  // Declining closes the number without opening the chat, so the page beneath stays.
  if (kind === 'viewers') expect(await answer(false)).toMatch(/^联系方式：1\d{10}$/)
  await quiet()
  expect([stack.top?.name, toast()]).toEqual(['/merchant/balance', kind === 'viewers' ? '解锁成功' : '联系成功'])
})

test('an unlocking whose answer is lost has no number to show, and opens nothing over another page', async () => {
  // The known list tells of the success, but without a reply there is nothing that must be shown
  // away from the candidates.
  await meetWhile('viewers', async () => stack.open('/merchant/balance'), true)
  await quiet()
  expect([stack.top?.name, toast()]).toEqual(['/merchant/balance', '解锁成功'])
})

test.each(kinds)('after a logout nobody reads about one of the %s', async kind => {
  // The toast outlives a test, and an old one would be taken for news about this person.
  currentToast.value = undefined
  await meetWhile(kind, () => locator.get(AuthService).signOut())
  await quiet()
  expect([stack.top?.kind, toast()]).toEqual(['page', undefined])
})

test('a page that was on its way while somebody was met no longer brings them', async () => {
  const { c } = await open()
  const { strangers } = c.viewers
  await strangers.refresh()
  const [viewer] = strangers.items
  const late = new Completer<unknown>()
  // Only the next request gets the held page, so loadMore() has to start before meet() sends
  // requests of its own.
  vi.spyOn(ApiClient.merchant, 'get').mockReturnValueOnce(late.promise)
  const more = strangers.loadMore()
  const isDone = c.viewers.meet(viewer!)
  await answer(true)
  await isDone
  // Removing somebody clears the rows that are there, not those still to come. The late page is
  // sieved as it arrives, yet counts as the second page.
  late.complete({ records: [{ ...viewer, projectTitle: '另一个项目' }] })
  expect([await more, strangers.pages]).toEqual([true, 2])
  expect(strangers.items.map(({ userId }) => userId)).not.toContain(viewer!.userId)
})

test('who is unlocked among the visitors is unlocked everywhere, and the last card leads to the shop', async () => {
  const { c, world, person, purse, events } = await open({ cards: 1 })
  c.switchTab(1)
  await expect.poll(() => c.viewers.strangers.pages).toBe(1)
  // The visitors of this project include the first viewer, so both lists hold the same person.
  const project = world.projects.of(person.id).find(({ title }) => title === c.viewers.strangers.items[0]!.projectTitle)!
  const { visitors } = locator.use(VisitorListController, stack.open('/merchant/visitor/list', { projectId: String(project.id) }))
  await expect.poll(() => new Set(visitors.strangers.items.map(({ projectTitle }) => projectTitle))).toEqual(new Set([project.title]))
  const [visitor, next] = visitors.strangers.items
  void visitors.meet(visitor!)
  await answer(true)
  expect(await answer(false)).toBe(`联系方式：${world.people.find(({ id }) => String(id) === visitor!.userId)!.phone}`)
  expect([visitors.strangers, c.viewers.strangers].flatMap(({ items }) => items).map(({ userId }) => userId)).not.toContain(visitor!.userId)
  await expect.poll(() => [visitors.cardsLeft, c.viewers.cardsLeft]).toEqual([0, 0])

  void visitors.meet(next!)
  expect(await answer(true)).toBe('解锁卡数量不足，请前去购买')
  await expect.poll(() => [stack.route, stack.page?.args.title]).toEqual(['/jsBridgeWebView', '购买解锁卡'])
  // A click on buying is tracked only for a list that was given a source, so there is no event
  // here.
  expect([new URL(String(stack.page!.args.url)).searchParams.get('itemKey'), events()]).toEqual(['unlock_card', []])
  purse.move({ what: 'gift', belongsTo: 'the shop', changes: { unlock_card: 3 } })
  // Leaving the shop sets off a new count, which finds the three cards.
  stack.back()
  await expect.poll(() => visitors.cardsLeft).toBe(3)
})

test.each([
  [true, 2, ['merchant_card_buy_click', 'candidates_top'], '/jsBridgeWebView'],
  [true, 1, ['merchant_card_buy_click', 'candidates_top'], '/merchant/recharge'],
  [false, 2, ['merchant_real_name_click', 'candidates_top'], '/merchant/realNameVerification'],
])('the badge leads a merchant, verified: %s, guided by %i, to %s on %s', async (verified, applyGuideType, event, route) => {
  const { c, main, events } = await open({ verified })
  main.settings.info = { ...main.settings.info, applyGuideType }
  void c.buyTopCard()
  // Who isn't verified goes straight to the verification, without a dialog to answer.
  if (verified) await answer(true)
  await expect.poll(() => stack.route).toBe(route)
  expect(events()).toEqual([event])
})

test('who has paid sees at once how to reach the applicants', async () => {
  const { c, main, world, person } = await open()
  const page = locator.use(ProjectCandidatesController, stack.open('/merchant/project/candidates', { projectId: c.applicants.items[0]!.projectId }))
  // every() is true for an empty list, so the length is checked as well.
  const phones = () => [c.applicants, page.list].map(({ items }) => items.length > 0 && items.every(({ appUserPhone }) => appUserPhone))
  // Type 1 hides the numbers first, so that their appearance under type 2 is a change that both
  // lists have taken up.
  for (const project of world.projects.of(person.id)) project.deductionType = 1
  main.cardShop.left.emit()
  await expect.poll(phones).toEqual([false, false])
  for (const project of world.projects.of(person.id)) project.deductionType = 2
  main.cardShop.left.emit()
  await expect.poll(phones).toEqual([true, true])
})

test('contacts can be used as long as the back end says so, and on a project\'s own page in any case', async () => {
  const { c, phone } = await open()
  const applicant = { ...c.applicants.items[0]!, wechat: 'wx1' }
  await obstruct('/media-visible', { reply: { videoVisible: false } })
  await c.showContact(applicant)
  expect(stack.top!.args).toMatchObject({ checked: true, isOpen: false })
  const contact = locator.use(ContactController, stack.top!)
  // The sheet asks again on each use, so each refusal needs its own obstacle.
  await obstruct('/media-visible', { reply: { videoVisible: false } })
  const refused = contact.copy('wx1', 'weixin://')
  expect(await answer(false)).toBeTruthy()
  await refused
  expect(phone.asked).not.toContain('copy wx1')
  // A check that fails, unlike one that says no, doesn't hold the merchant up.
  await obstruct('/media-visible')
  await contact.copy('wx1', 'weixin://')
  expect(phone.asked.slice(-2)).toEqual(['copy wx1', 'open weixin://'])

  const page = locator.use(ProjectCandidatesController, stack.open('/merchant/project/candidates', { projectId: applicant.projectId }))
  await expect.poll(() => page.list.items.length).toBeGreaterThan(0)
  expect(new Set(page.list.items.map(({ projectId }) => projectId))).toEqual(new Set([applicant.projectId]))
  await page.showContact(applicant)
  // The project's own page skips the check, so the sheet opens usable without asking.
  expect(stack.top!.args).toMatchObject({ checked: false, isOpen: true })
})
