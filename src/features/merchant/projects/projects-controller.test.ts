/*
 * Runs the merchant's projects tab against a sandbox back end: paging and filters, pausing and
 * resuming, leading applicants to contacts, refresh cards, and the way to the shop. Each test
 * starts with `open`, which hands out the controllers together with helpers that look into the
 * back end or change it behind the app's back. `obstruct` makes the next matching requests slow,
 * failing or answered otherwise, so it has to be called before the step that sends them. Results
 * are read from rows, toasts, the layer stack and the sandbox's own records.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { NoticeService } from '@/features/im/notices/notice-service'
import { AuthService } from '@/services/account/auth-service'
import { obstruct, outwait } from '@/testing/obstruct'
import { quiet, stopServers } from '@/testing/start-app'
import { startMerchant } from '@/testing/start-merchant'
import { Status } from '../../../../sandbox/projects/project'
import { publishMany } from '../../../../sandbox/publishing/many-projects'
import { MerchantMainController } from '../merchant-main-controller'
import { recharged } from '../recharge/recharged'
import { ProjectContactsController } from './editors/project-contacts-controller'
import { ProjectActions } from './project-actions'
import { ProjectsController } from './projects-controller'
import { published } from './published'

afterAll(stopServers)
// One test replaces the clock with a spy, which must not reach the tests after it.
afterEach(() => vi.restoreAllMocks())

/** The projects tab of 阿泽, who has twelve projects. */
async function open({ verified = true, prepare }: { verified?: boolean, prepare?: () => Promise<unknown> } = {}) {
  const app = await startMerchant({ verified })
  const main = locator.put(MerchantMainController)
  await quiet()
  // Runs before `ProjectsController` is taken into use, so an obstacle set here meets that
  // controller's first requests, such as the one for the finance figures.
  await prepare?.()
  const c = locator.use(ProjectsController, stack.page!)
  const actions = locator.use(ProjectActions, stack.page!)
  // Ten of the twelve projects make the first page.
  await expect.poll(() => c.list.items.length).toBe(10)
  const titles = () => c.list.items.map(({ title }) => title)
  const row = (title: string) => c.list.items.find(project => project.title === title)!
  // Counts the log entries that contain `line`, so `PUT` counts every change sent so far, while a
  // path counts the requests to it.
  const sent = (line: string) => app.world.log.filter(entry => entry.includes(line)).length
  const purse = app.world.ledger.of('merchant', app.person)
  // A negative amount takes cards away, which stands for a card spent elsewhere.
  const hold = (card: 'ref_card', amount: number) => purse.move({ what: 'gift', belongsTo: `test ${purse.lines.length}`, changes: { [card]: amount } })
  await quiet()
  return { ...app, main, c, actions, titles, row, sent, purse, hold }
}
/** What the dialog on top says, which then gets its answer. */
async function answer(confirms: boolean) {
  await expect.poll(() => stack.top?.args.content).toBeTruthy()          // a cover that says to wait has none
  // Has to be read before the dialog closes, because `stack.top` is another layer after that.
  const { title, content } = stack.top!.args
  stack.top!.close(confirms)
  return [title, content]
}
const page = () => [stack.route, stack.page?.args]
const toast = () => currentToast.value?.text
const UNKNOWN = '还不确定“旧相机清点助手”是否刷新成功，请稍后再试'
const MAYBE_DONE = '没有收到答复，可能已经生效'

test('a project that has passed its review says so as soon as its publisher hears of it', async () => {
  const { c, world, person } = await open()
  const project = world.projects.of(person.id).find(({ id }) => String(id) === c.list.items[0]!.id)!
  const notices = locator.get(NoticeService)
  await expect.poll(() => notices.latestNotice).toBeDefined()
  project.status = Status.waiting
  await c.refreshAll()
  expect(c.list.items[0]!.status).toBe('pendingReview')
  project.status = Status.active
  world.notices.publish('merchant', { title: '项目已通过审核', content: project.title }, person)
  // Nobody refreshes the list here: hearing of the notice alone must turn the row from
  // `pendingReview` to `active`.
  await notices.refresh()
  await expect.poll(() => c.list.items[0]!.status).toBe('active')
})

test('thousands of projects come page by page, each once, and by state and title', async () => {
  const { c, world, person, titles } = await open()
  publishMany(world)
  await c.refreshAll()
  // Ten rows stand already, and 30 more pages of ten make the 310 compared below. Comparing ids in
  // order shows a project that comes twice as well as one that is left out.
  for (let page = 0; page < 30; page++) await c.list.loadMore()
  expect(c.list.items.map(({ id }) => id)).toEqual(world.projects.of(person.id).slice(0, 310).map(({ id }) => String(id)))

  void c.chooseStatus()
  await expect.poll(() => stack.top?.kind).toBe('sheet')
  // The chosen code is 0, which must count as a choice although it is falsy.
  stack.top!.close(0)
  await expect.poll(() => [c.filterLabel, c.list.items.length]).toEqual(['未审核', 10])
  expect(new Set(c.list.items.map(({ status }) => status))).toEqual(new Set(['pendingReview']))
  c.openSearch()
  // The spaces around the word must not keep fitting titles from being found.
  c.searchText = ' 气球 '
  c.search()
  await expect.poll(() => c.list.shown.loading).toBe(false)
  // `every` also holds for an empty list, so a title that has to be there is checked too.
  expect([titles().every(title => title.includes('气球')), titles().includes('生日会气球布置')]).toEqual([true, true])
  c.cancelSearch()
  await expect.poll(() => c.list.items.length).toBe(10)
  // Leaving the search clears the word but keeps the chosen state.
  expect([c.keyword, c.statusFilter]).toEqual(['', 0])
})

test('only a merchant without any project is told to publish the first', async () => {
  const { c, world, person } = await open()
  await obstruct('/project/list')
  c.searchText = '没有'
  c.search()
  await expect.poll(() => c.shown.failed).toBe(true)
  // A list that failed to come says nothing about whether there are projects, so it must not count
  // as empty.
  expect(c.isEmpty).toBe(false)
  for (const project of world.projects.of(person.id)) project.publisher = world.people[0]!
  await c.refreshAll()
  expect(c.isEmpty).toBe(true)
})

test('a row that can\'t be read is left out, and pages go on', async () => {
  const { c, world, person } = await open()
  // Spoils the fourth project of the first page. Ten rows come and nine can be read, then the last
  // two of twelve make eleven. If only readable rows counted, nine of ten would look like the last
  // page.
  Object.assign(world.projects.of(person.id)[3]!, { deductionType: 'free' })
  await c.refreshAll()
  expect([c.list.items.length, await c.list.loadMore(), c.list.items.length]).toEqual([9, true, 11])
})

test('the list is fresh when its tab is chosen, and when something has been published', async () => {
  const { c, main, sent, row, world, hold } = await open()
  // Changed at the back end only, so the new title can reach the row just by fetching the list
  // again.
  world.projects.byId(1006).title = '搬书帮手'
  hold('ref_card', 2)
  main.show('projects')
  await expect.poll(() => [row('搬书帮手')?.id, c.refreshCardCount]).toEqual(['1006', 2])
  const before = sent('/project/list')
  main.show('mine')
  published.emit()
  await quiet()
  // Leaving the tab and publishing together cost exactly one request for the list.
  expect(sent('/project/list')).toBe(before + 1)
})

// Each case goes through three attempts: one without an answer, one that the back end refuses, and
// one that succeeds.
test.each([
  ['pausing', 'status', ({ c }: Opened) => c.setStatus('1006', 'paused'), { status: 'paused' }, '已暂停'],
  ['leading applicants elsewhere', 'apply-redirect', ({ c }: Opened) => c.setApplyRedirect('1006', 1), { applyRedirectMethod: 1 }, '修改成功'],
])('%s changes the row once the back end has agreed', async (_, path, act, changed, done) => {
  const opened = await open()
  await obstruct(`/1006/${path}`)
  expect([await act(opened), toast()]).toEqual([false, MAYBE_DONE])
  await quiet()
  // Nobody knows yet whether the change took effect, so the row must not show it on a guess.
  expect(opened.row('搬家帮手')).not.toMatchObject(changed)
  // Giving the project to another publisher makes the back end refuse the change, and takes the
  // row off the list.
  opened.world.projects.all.find(({ id }) => id === 1006)!.publisher = opened.world.people[0]!
  expect([await act(opened), toast()]).toEqual([false, '项目不存在'])
  await quiet()
  expect(opened.row('搬家帮手')).toBeUndefined()                     // the list says so too
  opened.world.projects.all.find(({ id }) => id === 1006)!.publisher = opened.person
  published.emit()
  await quiet()
  expect([await act(opened), toast()]).toEqual([true, done])
  expect(opened.row('搬家帮手')).toMatchObject(changed)
})
type Opened = Awaited<ReturnType<typeof open>>

test('applicants are led to a contact only where one is shown, and whoever shows none is led to their contacts first', async () => {
  const { actions, row, world } = await open()
  const project = world.projects.byId(1006)
  // This contact has a value but is switched off, so applicants see none and the contacts must
  // open first.
  project.contacts = [{ id: 900, contactType: 'wechat', contactValue: 'a', remark: '', enabled: false }]
  /** Chooses a way; if the contacts open then, `change`s them and leaves them at once. */
  async function lead(code: number, change?: (contacts: ProjectContactsController) => unknown) {
    const done = actions.editRedirect(row('搬家帮手'))
    stack.top!.close(code)
    if (change) {
      await expect.poll(() => stack.top?.args.projectId).toBe('1006')
      const contacts = locator.use(ProjectContactsController, stack.top!)
      await expect.poll(() => contacts.contacts.length).toBe(1)
      // Not awaited, so the sheet closes while the change may still be on its way.
      void change(contacts)
      stack.top!.close()
    }
    await done
    return [project.applyRedirectMethod, toast()]
  }
  expect(await lead(1, () => {})).toEqual([3, '没有可展示的联系方式，跳转方式未修改'])
  // The switch takes 100 ms, longer than the sheet stays open. The check for a shown contact waits
  // in the same queue, under `/merchant/project/1006/contacts`, and so finds it switched on.
  // Without that queue it could read the old list and refuse.
  await obstruct('/contact/900', { ms: 100 })
  expect(await lead(1, contacts => contacts.switchContact(contacts.contacts[0]!, true))).toEqual([1, '修改成功'])
  expect(await lead(2)).toEqual([2, '修改成功'])
  project.contacts = []
  // Code 3 goes through without any contact, and no sheet opens for it.
  expect(await lead(3)).toEqual([3, '修改成功'])
  // The project has no contacts at this point, so only the refusal of the list lets code 1
  // through: `showsContact` answers true when the back end won't tell.
  await obstruct('/contacts', { reply: { code: 403 } })
  expect(await lead(1), 'nobody can tell them what they show').toEqual([1, '修改成功'])
})

test('a project that was paused without an answer says so', async () => {
  const { c, row } = await open()
  // With `lost` the back end does pause the project and only the answer is missing. The toast
  // can't tell, but the row shows it later.
  await obstruct('/1006/status', { lost: true })
  expect([await c.setStatus('1006', 'paused'), toast()]).toEqual([false, MAYBE_DONE])
  await expect.poll(() => row('搬家帮手').status).toBe('paused')
})

test('whoever uses the app after a logout does not hear that a project was paused', async () => {
  const { c, world, person } = await open()
  // The delay keeps the request on its way until after the logout.
  await obstruct('/1006/status', { ms: 100 })
  const done = c.setStatus('1006', 'paused')
  currentToast.value = undefined
  await locator.get(AuthService).logout()
  await done
  // The pause itself still takes effect at the back end; only the toast about it has to stay away.
  expect([world.projects.of(person.id).find(({ id }) => id === 1006)!.status, toast()]).toEqual([4, undefined])
})

// In the first case the app still finds out that a card has gone, and in the second counting fails
// twice, so the outcome stays open.
test.each([[{}, true], [{ status: 500, times: 2 }, false]])('when the answer to a refresh is lost and the cards count as %j, no second one is spent', async (counting, isKnown) => {
  const { c, actions, row, purse, hold } = await open()
  hold('ref_card', 3)
  const project = row('旧相机清点助手')
  const refresh = async (of = project) => {
    const done = actions.startRefresh(of)
    await answer(true)
    return done
  }
  await obstruct('/refresh', { lost: true })
  // Obstacles on one path are used up in the order they were set. The first two counts pass
  // without delay, and the next one, after the lost answer, meets `counting`.
  await obstruct('/remain-count', { ms: 0, times: 2 })                      // before the question, and before the request
  await obstruct('/remain-count', counting)
  await refresh()
  expect(toast()).toBe(isKnown ? '使用成功，项目正在获取更多曝光中' : UNKNOWN)
  await quiet()
  // The second tap on the same project first settles the open refresh, reports it as done and ends
  // there: no dialog opens and no card is spent.
  if (!isKnown) expect([await actions.startRefresh(project), toast(), stack.top?.kind]).toEqual([true, '刷新成功：旧相机清点助手', 'page'])
  expect(purse.holds('ref_card')).toBe(2)
  await refresh(c.list.items.find(({ title }) => title !== project.title))
  // Another project is a refresh of its own, so the cards go from 2 to 1.
  expect(purse.holds('ref_card')).toBe(1)
})

test('who refreshes a project a day after a lost answer reads what became of it, and refreshes it anew', async () => {
  const { actions, row, purse, hold } = await open()
  hold('ref_card', 2)
  const refresh = async () => {
    const done = actions.startRefresh(row('旧相机清点助手'))
    await answer(true)
    await done
    await quiet()
  }
  await obstruct('/refresh', { lost: true })
  await obstruct('/remain-count', { ms: 0, times: 2 })                      // before the question, and before the request
  await obstruct('/remain-count', { status: 500, times: 2 })
  await refresh()
  // The spy still calls the real clock while its argument is worked out. From then on the time
  // stands still, 24 hours ahead.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 24 * 3_600_000)
  await refresh()
  // Both cards are gone: the lost refresh took one, and a day later its outcome no longer counts
  // as fresh, so the second tap asks and spends again.
  expect(purse.holds('ref_card')).toBe(0)
})

test('who wants to buy cards first learns what has become of a refresh without an answer', async () => {
  const { actions, row, purse, hold } = await open()
  hold('ref_card', 2)
  const project = row('旧相机清点助手')
  const refresh = async (obstacle: object) => {
    await obstruct('/refresh', obstacle)
    await obstruct('/remain-count', { ms: 0, times: 2 })                    // before the question, and before the request
    await obstruct('/remain-count', { status: 500, times: 2 })
    const done = actions.startRefresh(project)
    expect((await answer(true))[1]).toBe('消耗1张刷新卡提升项目曝光')
    await done
    await quiet()
  }
  const buy = async () => {
    const done = actions.buyRefreshCard()
    await answer(true)
    return done
  }
  await refresh({ lost: true })
  await buy()
  // The refresh whose answer was lost did take a card, 2 to 1. The merchant hears that first and
  // then gets to the shop.
  expect([toast(), stack.route, purse.holds('ref_card')]).toEqual(['刷新成功：旧相机清点助手', '/jsBridgeWebView', 1])
  stack.back()
  await quiet()

  await refresh({ status: 500 })
  const unknown = '还不确定“旧相机清点助手”是否刷新成功，'
  await buy()
  // This refresh failed without telling whether it took effect, so buying is held back and the
  // page stays.
  expect([toast(), stack.route]).toEqual([`${unknown}请稍后再试`, '/merchant/main'])
  outwait()
  hold('ref_card', 1)                                                       // bought on another phone, so that nothing tells any more
  // Declining comes first because it leaves the question open for the second round, where agreeing
  // leads to the shop. `buy` has answered the offer itself, so the dialog awaited here is the one
  // after it.
  for (const [goesOn, route] of [[false, '/merchant/main'], [true, '/jsBridgeWebView']] as const) {
    const done = buy()
    await expect.poll(() => stack.top?.args.content).toBe(`${unknown}再来一次可能会多用一张卡`)
    await answer(goesOn)
    await done
    expect(stack.route).toBe(route)
  }
})

// Counting fails in two ways: by an error status, and by a reply that holds no number.
test.each([{ status: 500 }, { reply: { data: 'many' } }])('while cards can\'t be counted (%j), none are offered to somebody who has some', async obstacle => {
  const { actions, row, hold } = await open()
  hold('ref_card', 2)
  await obstruct('/remain-count', obstacle)
  // A failed count must not pass for zero, which would lead on to the offer of new cards.
  expect([await actions.startRefresh(row('旧相机清点助手')), toast(), stack.top?.kind]).toEqual([false, '操作失败，请重试', 'page'])
})

test('after a change the old list doesn\'t stay as if nothing had been done', async () => {
  const { c } = await open()
  // Waits for the list that `published` asks for on the next line.
  await obstruct('/project/list')
  published.emit()
  await expect.poll(() => [c.shown.failed, c.isEmpty]).toEqual([true, false])
  await c.shown.onRefresh()
  expect(c.list.items.length).toBe(10)
})

test('a list that was asked for before a project was paused does not take that back', async () => {
  const { c, actions, row } = await open()
  await obstruct('/project/list', { ms: 80, reply: { status: 2 } })
  // Not awaited, so the list is still on its way when the project is paused.
  void c.refreshAll()
  await actions.toggle(row('搬家帮手'))
  expect(row('搬家帮手').status).toBe('paused')
  await quiet()
  // Checked again after the late list has had time to come, since that is what could undo the
  // pause.
  expect(row('搬家帮手').status).toBe('paused')
})

const PER_APPLICATION = '旧家具翻新助手'
const POINTS = '周末吉他陪练'
// Balance and gift points add up: 9 and "1" just cover a price of 10, while "9.5" and 0 don't.
// Some figures come as text, and joined as text 9 and "1" would read 91. A price of 0 needs no
// money.
test.each([
  ['applications that are paid for', PER_APPLICATION, { remainingApplyCount: 1 }, undefined],
  ['none of them left', PER_APPLICATION, { remainingApplyCount: 0 }, '次数不足'],
  ['a balance that covers the price', POINTS, { balance: 9, giftPoints: '1', currentPrice: 10 }, undefined],
  ['one that does not', POINTS, { balance: '9.5', giftPoints: 0, currentPrice: 10 }, '余额不足'],
  ['no price', POINTS, { balance: 0, giftPoints: 0, currentPrice: 0 }, undefined],
])('with %s, %s resumes unless money is missing', async (_, title, figures, refusal) => {
  const stats = { code: 200, data: figures }
  // Served twice, because figures that look too small are fetched again before a resume is
  // refused. Served once, the second fetch would bring the sandbox's own.
  const { actions, row, sent } = await open({ prepare: () => obstruct('/finance/stats', { reply: stats, times: 2 }) })
  const project = row(title)
  const resumed = actions.toggle(project)
  if (refusal) {
    expect(await answer(true)).toEqual([refusal, `当前${refusal.slice(0, 2)}不足以恢复该项目，请先充值`])
    await resumed
    // The project stays paused without any change being sent, and the merchant ends up at the
    // wallet.
    expect([project.status, sent('PUT'), stack.route]).toEqual(['paused', 0, '/merchant/balance'])
  } else {
    await resumed
    expect([project.status, toast()]).toEqual(['active', '已恢复'])
  }
})

test('figures that have never come are fetched before a resume, which waits for them', async () => {
  const { c, actions, row } = await open({ prepare: () => obstruct('/finance/stats') })
  expect(c.finances).toBeUndefined()
  // The fetch that the resume makes fails too. That has to read as a failed action, not as missing
  // money, and the next tap tries anew.
  await obstruct('/finance/stats')
  await actions.toggle(row(POINTS))
  expect([row(POINTS).status, toast()]).toEqual(['paused', '操作失败，请重试'])
  await actions.toggle(row(POINTS))
  expect(row(POINTS).status).toBe('active')
})

test('money that has come without a word, as from another window, is not found missing', async () => {
  // Only the first figures are replaced. They lack a balance, which is read as 0 against a price
  // of 10, so the resume has to ask again and finds the real ones.
  const { c, actions, row } = await open({ prepare: () => obstruct('/finance/stats', { reply: { code: 200, data: { currentPrice: 10 } } }) })
  expect(c.finances?.balance).toBe(0)
  await actions.toggle(row(POINTS))
  expect(row(POINTS).status).toBe('active')
})

test('after a recharge the figures from before no longer count, even if the new ones fail to come', async () => {
  const { c, actions, row } = await open({ prepare: () => obstruct('/finance/stats', { reply: { code: 200, data: { currentPrice: 10 } } }) })
  expect(c.finances?.balance).toBe(0)
  // Meets the fetch that the recharge sets off, so no new figures arrive before the toggle.
  await obstruct('/finance/stats')
  recharged.emit()
  await quiet()
  await actions.toggle(row(POINTS))
  expect(row(POINTS).status).toBe('active')
})

test('from its sheet a project is paused when the merchant is sure, and the sheet stays until then', async () => {
  const { actions, row } = await open()
  const project = row('搬家帮手')
  const sheet = stack.show('sheet', {})
  void actions.confirmPauseResume(project, sheet)
  expect(await answer(false)).toEqual(['确认暂停', '暂停后该项目将暂时不可见，确定要暂停吗？'])
  await quiet()
  // After a no, the same sheet is still on top and nothing has changed.
  expect([stack.top, project.status]).toEqual([sheet, 'active'])
  void actions.confirmPauseResume(project, sheet)
  await answer(true)
  await expect.poll(() => project.status).toBe('paused')
  expect(stack.top?.kind).toBe('page')
})

test('a refresh costs a card, and where there is none leads to the shop', async () => {
  const { c, actions, row, purse, hold } = await open()
  const project = row('旧相机清点助手')
  void actions.startRefresh(project)
  expect((await answer(true))[1]).toBe('刷新卡数量不足，请前去购买')
  await expect.poll(() => stack.route).toBe('/jsBridgeWebView')
  const shop = new URL(String(stack.page!.args.url))
  expect([shop.searchParams.get('itemKey'), shop.searchParams.has('merchant')]).toEqual(['ref_card', true])
  // The card arrives while the shop is open, and coming back is enough for the count to follow.
  hold('ref_card', 1)
  stack.back()
  await expect.poll(() => c.refreshCardCount).toBe(1)
  await quiet()

  void actions.startRefresh(project)
  expect((await answer(true))[1]).toBe('消耗1张刷新卡提升项目曝光')
  await expect.poll(() => [toast(), c.refreshCardCount]).toEqual(['使用成功，项目正在获取更多曝光中', 0])
  expect(purse.holds('ref_card')).toBe(0)
  await quiet()

  hold('ref_card', 2)
  const refreshed = actions.startRefresh(project)
  await expect.poll(() => stack.top?.args.content).toBeTruthy()
  // The question was asked with two cards counted, but one is left when it is confirmed. The
  // missing card might be this refresh, so none is spent and one remains.
  hold('ref_card', -1)                                                      // spent in another window
  await answer(true)
  await refreshed
  expect([toast(), purse.holds('ref_card')]).toEqual(['刚刚已用掉一张刷新卡，如果还要刷新，请再点一次', 1])
  await quiet()

  void actions.startRefresh(project)
  await expect.poll(() => stack.top?.args.content).toBeTruthy()
  // Holds up the list that is fetched after the refresh. The toggle must get through meanwhile, so
  // a slow list doesn't block other actions.
  await obstruct('/project/list', { ms: 500 })
  await answer(true)
  await expect.poll(() => c.list.isRefreshing).toBe(true)
  expect(await actions.toggle(row('搬家帮手')), 'while the list is slow').toBe(true)
})

test('cards are sold to merchants with a verified name', async () => {
  const { actions, events, world, person, main } = await open({ verified: false })
  await actions.buyTopCard('card')
  expect(page()).toEqual(['/merchant/realNameVerification', {}])
  stack.back()
  await actions.buyRefreshCard()
  expect(page()).toEqual(['/merchant/realNameVerification', {}])
  stack.back()
  // No purchase click is among the events, because the name is checked before the click is
  // tracked.
  expect(events()).toEqual([['merchant_real_name_click', 'projects_item'], ['merchant_real_name_click', 'projects_refresh']])
  world.verifiedFaces.add(person.id)
  // The back end was changed behind the app's back, so the app has to ask again before it lets the
  // merchant buy.
  await main.faceStatus.check()
  void actions.buyTopCard('page')
  await answer(true)
  await expect.poll(() => stack.route).toBe('/jsBridgeWebView')
  expect([stack.page!.args.title, events().at(-1)]).toEqual(['购买置顶卡', ['merchant_card_buy_click', 'projects_top']])
})

test('where the back end wants it, a recharge takes the top card\'s place', async () => {
  const { actions, main } = await open()
  // With this setting the same button offers applications and leads to the recharge page instead
  // of the shop.
  main.settings.info = { ...main.settings.info, applyGuideType: 1 }
  void actions.buyTopCard('page')
  expect((await answer(true))[1]).toBe('购买报名单，持续收到更多报名')
  await expect.poll(() => stack.route).toBe('/merchant/recharge')
})
