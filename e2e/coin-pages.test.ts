/*
 * Walks through web pages that pay coins, and compares what they show with the account kept in the
 * world behind the app. A page is opened inside the app's own web view, and further pages are
 * opened over it in the same way. Obstacles make single requests fail, to see that a repeated tap
 * neither loses a reward nor pays it twice.
 */
import { expect, test } from 'vitest'
import { openWithModules } from './app'

/** A page behind a coin task, as the task centre opens it. */
async function openPage(url: string, { loggedIn = true, ...args }: { loggedIn?: boolean, countdownSeconds?: number } = {}) {
  const phone = await openWithModules('', { loggedIn })
  const { page, world } = phone
  // The account is read straight from the ledger, so a wrong sum on the screen cannot hide a wrong
  // booking.
  const account = world.ledger.of('user', world.people[0]!)
  const goTo = (url: string, args = {}) => page.evaluate(args => void (window as any).stack.open('/jsBridgeWebView', args), { url, ...args })
  await goTo(url, args)
  return { ...phone, account, goTo }
}

test('the tree pays once a shake, also when an answer is lost, and a look at a project earns another; the wallet tells of both', async () => {
  const { page, control, account, goTo, web, see } = await openPage('/h5/tree?isFullscreen=true', { countdownSeconds: 1 })
  const before = account.holds('coin')
  // One entry for each shake that was paid, with its coins.
  const earned = () => account.lines.filter(({ belongsTo }) => belongsTo.startsWith('SHAKE_TREE')).map(({ changes }) => changes.coin!)
  const shake = web.getByText('摇一摇', { exact: true })

  // The claim is booked but its answer does not arrive: the page tells of an error while the
  // ledger already has one entry.
  await control({ obstacle: { path: '/activity/task-events/claim', lost: true } })
  await shake.tap()
  await web.getByText('网络异常，请稍后重试').waitFor()
  expect(earned()).toHaveLength(1)
  // Shaking again fetches the result of the same shake, so there is still one entry, and 4 shakes
  // are left.
  await shake.tap()
  await web.getByText('今天还能摇 4 次').waitFor()
  expect(earned()).toHaveLength(1)
  await web.getByText(`+${earned()[0]}`, { exact: true }).waitFor()

  await control({ obstacle: { path: '/activity/task-events/acquire', status: 503 } })
  await web.getByText('看看项目，再摇一次').tap()
  await see('项目详情').waitFor()
  // The countdown must have run out before going back, or the visit would not count.
  await see(/^⏰/).waitFor({ state: 'detached' })
  await page.goBack()
  await web.getByText('网络异常，请稍后重试').waitFor()
  // The visit is already made; this tap asks for the shake again without another look at the
  // project, and the second payment follows.
  await web.getByText('看看项目，再摇一次').tap()
  await expect.poll(earned).toHaveLength(2)
  await web.getByText('今天还能摇 3 次').waitFor()

  await goTo('/h5/coins?isFullscreen=true')
  await web.getByText(String(before + earned()[0]! + earned()[1]!), { exact: true }).waitFor()
  // Both shakes may have brought the same sum, and then two lines match; the first is enough.
  for (const coins of earned()) await web.locator('li', { hasText: '摇钱树' }).getByText(`+${coins} 金币`).first().waitFor()
})

test('a money-making task goes from the description to the pay', async () => {
  const { top, account, goTo, web } = await openPage('/h5/bounty?id=80001&showBar=true')
  const act = (name: string) => web.getByRole('button', { name }).tap()
  await act('立即报名')
  // Sent while still empty, which must bring the request for a text or a screenshot and not a
  // submission.
  await act('提交凭证')
  await web.getByText('请写下说明，或上传一张截图').waitFor()
  await web.getByLabel('截图').setInputFiles('public/icon-192.png')
  await web.getByAltText('凭证截图').waitFor()
  // Noted before the proof goes in, as the pay may come at any time after it.
  const before = account.holds('coin')
  await act('提交凭证')
  await web.getByText('正在审核').waitFor()

  await goTo('/h5/my-tasks?showBar=true')
  await web.getByText('审核中').waitFor()
  await expect.poll(() => account.holds('coin') - before).toBe(15_000)
  await web.getByText('注册体验并完成首次登录').tap()
  await web.getByText('报酬已到账').waitFor()
  await top.getByLabel('返回').tap()
  // The list behind has to show the new state on return, where it said before that the proof was
  // under examination.
  await web.getByText('已到账').waitFor()
})

test('a guest is led to the login', async () => {
  const { goTo, web, see } = await openPage('/h5/bounty?id=80001', { loggedIn: false })
  await web.getByText('登录后报名').waitFor()
  await goTo('/h5/steps?isFullscreen=true')
  await web.getByText('去登录').waitFor()
  await web.getByText('去登录').tap()
  await web.getByText('登录后报名').tap()
  await see('马上登录').waitFor()
})
