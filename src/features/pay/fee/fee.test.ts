/*
 * Drives the fee for a project's application from the tap on apply through the payment to the
 * chat, against a sandbox back end and an emulated phone. Tests start on the project's page,
 * signed in, and share the project, its controller and the last toast through module variables. A
 * scenario acts in three places: it closes the top layer with an answer, lets the pay app reply,
 * or sets the status of the newest order at the back end. The last two are independent, so an
 * order can be paid without the phone hearing of it. What must hold is mostly read from the
 * numbers of applications, orders and paid orders.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import BusyView from '@/core/ui/layers/BusyView.vue'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { whenPaid } from '@/features/projects/apply/application'
import { onApplyTap } from '@/features/projects/apply/apply-flow'
import { offerPaidApplications, PaidApplications } from '@/features/projects/apply/offer-paid-applications'
import { JobDetailController } from '@/features/projects/detail/job-detail-controller'
import { platform } from '@/platform'
import { whenIdle } from '@/platform/later'
import { AuthService } from '@/services/account/auth-service'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { settings } from '@/settings'
import { obstruct } from '@/testing/obstruct'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import type { Project } from '../../../../sandbox/projects/project'
import { OrderController } from '../orders/order-controller'
import { mayGetToken } from './may-get-token'

let app: Awaited<ReturnType<typeof startApp>>
let project: Project
let detail: JobDetailController
let toast: string | undefined
beforeEach(async () => {
  app = await startApp()
  project = app.world.projects.trial.paid
  vi.stubGlobal('location', new URL(settings.webHost))
  // Holds on to the last text that was said, so a test can poll for it later; an empty text leaves
  // the earlier one in place.
  for (const kind of ['show', 'success', 'error'] as const) vi.spyOn(ToastUtil, kind).mockImplementation(text => { toast = text || toast })
  await app.signIn()
  await locator.get(DeviceConfigService).fetchConfig()
  await look()
})
afterAll(stopServers)

/** Opens the project's page, as after a restart of the app. */
async function look() {
  // Closes whatever an earlier step left open. The controller below belongs to the new layer, so
  // one that a test has captured before this is that of a closed page.
  stack.replaceAll('/main')
  detail = locator.use(JobDetailController, stack.open('/job/detail', { jobId: String(project.id) }))
  // A tap before the project and its status are there would meet a page that is still loading.
  await expect.poll(() => detail.project && !detail.applyStatusLoading).toBe(true)
}

/** Taps, and answers what then stands before the person; "page" when it is over. */
async function tap() {
  // Cleared first, so that a toast read after this call was said during this tap and not before
  // it.
  toast = undefined
  let isOver = false
  // Not awaited, because the flow itself waits for the person's answer to a sheet or dialog, which
  // the test gives only after this has returned.
  void onApplyTap(detail).then(() => { isOver = true })
  const shown = () => {
    const { kind, name, view } = stack.top!
    // The chat is a page too and is told apart by its name. The busy view counts as "page", so the
    // poll below waits through requests and ends on a page only when the flow is over.
    return name === '/chat/detail' ? 'chat' : view === BusyView ? 'page' : kind
  }
  await expect.poll(() => isOver || shown() !== 'page').toBe(true)
  return shown()
}

const orders = () => app.world.orders.all.filter(order => order.project === project)
const end = (status: 1 | 4) => app.world.orders.end(orders().at(-1)!, status)
const inWechat = (errCode: number) => app.phone.wechat.emit({ kind: 'pay', errCode })
const orderDialog = () => locator.use(OrderController, stack.top!)
/**
 * Applications, orders of this project, and those of them with status 1, which is paid: [1, 2, 1]
 * is one application, two orders made, one of them paid. An order that is paid back gets status 5
 * and leaves the last number.
 */
const counts = () => [app.world.projects.applications.length, orders().length, orders().filter(({ status }) => status === 1).length]

/** Chooses how to pay, and goes to the pay app with the new order. */
async function choose(method = 'wechat') {
  // The value that a layer is closed with is the person's answer to it, here the way to pay.
  stack.top!.close(method)
  await expect.poll(() => stack.top!.kind).toBe('dialog')
  const dialog = orderDialog()
  // Waits until the pay app has been asked about the newest order, so that a reply emitted next
  // can't come before its question.
  if (method === 'wechat') await expect.poll(() => app.phone.asked.at(-1)).toBe(`wechat pay ${orders().at(-1)!.orderNo}`)
  return dialog
}

async function goToPay(method?: string) {
  expect(await tap()).toBe('sheet')
  return choose(method)
}

async function payAndBeRefused() {
  project.refusal = '名额已满'
  await goToPay()
  end(1)
  inWechat(0)
  await expect.poll(() => toast).toBe(project.refusal)
}

async function applyUnheard(code: unknown) {
  // Only the reply is replaced. The sandbox files the application all the same, as the counts [1,
  // 1, 1] in both rows show, and the person has to read of success whatever the code says.
  await obstruct('/apply/submit', { reply: { code } })
  await goToPay()
  end(1)
  inWechat(0)
  await expect.poll(() => toast).toBe('报名成功')
}

/** Goes on tapping until the application is in: pays a new order, and gives an old one up. */
async function insist() {
  // A dialog about an old order is cancelled and the tap repeated, "page" just leads to another
  // tap, and a sheet is answered with one new order that gets paid. Reaching the chat straight
  // away means that an earlier payment was used.
  for (let shown = await tap(); shown !== 'chat'; shown = await tap()) {
    if (shown === 'dialog') await orderDialog().cancel()
    if (shown !== 'sheet') continue
    await choose()
    end(1)
    inWechat(0)
    return expect.poll(() => stack.route).toBe('/chat/detail')
  }
}

// The first numbers hold once the scenario is over, the second after a restart and as many taps as
// it takes. From [0, 1, 1] to [1, 1, 1], money already paid gets its application without another
// order; from [0, 1, 0] to [1, 2, 1], the unpaid order is replaced by a second, and only that one
// is paid.
test.each<[string, go: () => Promise<unknown>, after: number[], atLast: number[]]>([
  ['is paid', async () => {
    await goToPay()
    end(1)
    inWechat(0)
  }, [1, 1, 1], [1, 1, 1]],
  ['is paid, which the pay app keeps to itself', async () => {
    await goToPay()
    end(1)
    // The pay app sends no reply here, so coming back to the app is what has to make it ask the
    // back end.
    app.phone.lifecycle.emit('resumed')
  }, [1, 1, 1], [1, 1, 1]],
  ['is refused', async () => {
    await goToPay()
    inWechat(-2)
  }, [0, 1, 0], [1, 2, 1]],
  ['is left open, and paid later', async () => {
    // Leaving closes the dialog without cancelling the order, which can therefore still be paid
    // afterwards.
    (await goToPay()).leave()
    end(1)
  }, [0, 1, 1], [1, 1, 1]],
  ['is processed while the person has gone on', async () => {
    app.phone.alipayReply.resultStatus = '8000'
    const dialog = await goToPay('alipay')
    await expect.poll(() => dialog.isConfirming).toBe(true)
    dialog.leave()
    end(1)
  }, [0, 1, 1], [1, 1, 1]],
  ['is processed when the phone has no room left', async () => {
    app.phone.alipayReply.resultStatus = '8000'
    const sizes = new Map<string, number>()
    vi.spyOn(platform.store, 'write').mockImplementation(async (key, value) => {
      const size = String(value).length
      // The first write of a key passes, and each later one only if it is no longer than the last
      // that passed. After 200 and then 150 characters, 180 fails and takes the stored value with
      // it. So what is kept about an order mustn't grow when its state changes, or the order is
      // forgotten.
      if (size <= (sizes.get(key) ?? size)) return Boolean(sizes.set(key, size) && app.phone.stored.set(key, value))
      app.phone.stored.delete(key)
      return false
    })
    const dialog = await goToPay('alipay')
    await expect.poll(() => dialog.isConfirming).toBe(true)
    dialog.leave()
    end(1)
  }, [0, 1, 1], [1, 1, 1]],
  ['is paid when the app has died', async () => {
    await goToPay()
    await look()
    end(1)
  }, [0, 1, 1], [1, 1, 1]],
  ['is not paid when the app has died', async () => {
    await goToPay()
    await look()
  }, [0, 1, 0], [1, 2, 1]],
  ['is paid for an application that is refused', async () => {
    await payAndBeRefused()
    project.refusal = undefined
  }, [0, 1, 1], [1, 1, 1]],
  ['is paid back after the application was refused', async () => {
    project.refusal = '名额已满'
    await goToPay()
    end(1)
    app.phone.lifecycle.emit('resumed')
    await expect.poll(() => toast).toBe('名额已满')
    inWechat(0)                                          // they have looked at its receipt first
    project.refusal = undefined
    // The refund is known to the back end alone; opening the page again has to find it out, and
    // the next tap then offers a new payment.
    orders()[0]!.status = 5
    await look()
    expect(detail.isFeePaid).toBe(false)
    expect([await tap(), toast]).toEqual(['sheet', '报名费已退款'])
    stack.top!.close()
    await quiet()
  }, [0, 1, 0], [1, 2, 1]],
  ['is paid for an application whose answer is lost', () => applyUnheard(''), [1, 1, 1], [1, 1, 1]],
  ['is paid for an application that the back end takes, and calls a fault', () => applyUnheard(500), [1, 1, 1], [1, 1, 1]],
  ['is ordered without an answer', async () => {
    await obstruct('/pay/submit', { reply: { code: '' } })
    await tap()
    stack.top!.close('wechat')
    await expect.poll(() => toast).toBe('支付异常，请稍后重试')
  }, [0, 1, 0], [1, 2, 1]],
  ['can\'t be paid, because there is no such app', async () => {
    // Fails once only, since the new order that is paid further down needs a pay app that opens.
    vi.spyOn(platform.wechat, 'pay').mockResolvedValueOnce(false)
    await tap()
    stack.top!.close('wechat')
    await expect.poll(() => stack.top!.kind).toBe('dialog')
    // Called for its effect, with the result dropped: the dialog's controller has to be there
    // before it can try to open the pay app.
    orderDialog()
    await expect.poll(() => toast).toBe('调起微信支付失败')
  }, [0, 1, 0], [1, 2, 1]],
])('a fee that %s brings one application and is charged once', async (_, go, after, atLast) => {
  await go()
  await expect.poll(counts).toEqual(after)
  await quiet()
  await look()
  await insist()
  expect(counts()).toEqual(atLast)
  // What the phone keeps about a fee has to go once the application is in, or a later visit would
  // take up a finished order again. It is polled because the removal may come after the chat has
  // opened.
  await expect.poll(() => [...app.phone.stored.keys()].filter(key => key.includes('order_fee'))).toEqual([])
})

// The fee is paid and has no application, just as in the tests where a dialog tells of it. The
// difference is that the reason was already shown in a toast.
test('who has read why their application was refused isn\'t told once more that its fee is paid', async () => {
  await payAndBeRefused()
  await quiet()
  stack.replaceAll('/main')
  await offerPaidApplications()
  expect(stack.top!.kind).toBe('page')
})

test('who was asked for their profile after they had paid is told later that they haven\'t applied', async () => {
  // With this kind of project and a profile that lacks sex and birth date, the flow asks for the
  // profile after the payment. The person leaves that sheet, so the money is there and the
  // application isn't.
  project.publishType = 2
  await app.signIn(Object.assign(app.world.people[0]!, { sex: 0, birthDate: '' }))
  await look()
  await goToPay()
  end(1)
  inWechat(0)
  await expect.poll(() => stack.top!.kind).toBe('sheet')
  stack.replaceAll('/main')
  await quiet()
  void offerPaidApplications()
  await expect.poll(() => stack.top!.args.title).toBe('报名费已支付')
})

test('who looks at the project already isn\'t asked whether to go there', async () => {
  await goToPay()
  await look()
  end(1)
  // Can be awaited, because no dialog comes up that would wait for an answer.
  await offerPaidApplications()
  expect(stack.top!.kind).toBe('page')
  expect(await tap()).toBe('chat')
})

test('whoever reads the project\'s page while their fee arrives is told there a minute later', async () => {
  (await goToPay()).leave()
  await quiet()
  // Set before the page opens, so that its timers are recorded. The first look finds nothing, as
  // the fee arrives after it. The timers of 60,000 ms are then run by hand, which stands for the
  // minute's wait before the second look.
  const timers = vi.spyOn(globalThis, 'setTimeout')
  await look()
  await quiet()
  end(1)
  for (const [act, ms] of timers.mock.calls) if (ms === 60_000) act()
  await expect.poll(() => detail.isFeePaid).toBe(true)
})

test('a fee that was paid before a logout serves the person who has paid it, and nobody else', async () => {
  const auth = locator.get(AuthService)
  await goToPay()
  await auth.signOut()
  end(1)
  await app.signIn(app.world.people[2])
  await look()
  // The sheet shows that the first person's payment isn't used for the second. No order is made
  // from it, so the counts at the end are still [1, 1, 1].
  expect(await tap()).toBe('sheet')
  await app.signIn()
  await look()
  expect(await tap()).toBe('chat')
  expect(counts()).toEqual([1, 1, 1])
})

test.each([
  ['after the person had left the order open', async () => {
    (await goToPay()).leave()
    await quiet()
    stack.replaceAll('/main')
    await offerPaidApplications()
    expect(stack.top!.kind).toBe('page')
    end(1)
  }],
  ['after the session had ended', async () => {
    await goToPay()
    await locator.get(AuthService).logout()
    end(1)
    await app.signIn()
  }],
  ['right before the app died', async () => {
    // The request gets no answer and no application comes of it, as [0, 1, 1] further down shows,
    // so the fee still has to be told of.
    await obstruct('/apply/submit')
    await goToPay()
    end(1)
    inWechat(0)
    await expect.poll(() => toast).toBe('没有收到答复，可能已经生效')
    stack.replaceAll('/main')
  }],
])('a fee that arrived %s is told once, and leads to its project', async (_, arrive) => {
  await arrive()
  // The first round expects the dialog and follows it to the project. The second offers again and
  // has to finish without a dialog, staying on the main page, because the fee has been told once.
  for (const answer of [true, undefined]) {
    const offered = offerPaidApplications()
    if (answer) await expect.poll(() => stack.top!.args.title).toBe('报名费已支付')
    if (answer) stack.top!.close(true)
    else await offered
    await quiet()
    expect(stack.route).toBe(answer ? '/job/detail' : '/main')
    if (!answer) continue
    detail = locator.use(JobDetailController, stack.top!)
    await expect.poll(() => detail.isFeePaid).toBe(true)
    expect(counts()).toEqual([0, 1, 1])
    stack.replaceAll('/main')
    await offered
  }
  await look()
  expect(await tap()).toBe('chat')
  expect(counts()).toEqual([1, 1, 1])
})

test('a fee that arrived before a login is told as soon as it is known who has logged in; a guest\'s phone asks for nothing', async () => {
  const auth = locator.get(AuthService)
  await goToPay()
  await auth.logout()
  end(1)
  await look()
  // Sits on the main page at the bottom of the stack, which is on top again once the project's
  // page has closed.
  locator.use(PaidApplications, stack.layers[0]!)
  await quiet()
  const before = app.world.log.length
  app.phone.lifecycle.emit('resumed')
  await quiet()
  expect(app.world.log.slice(before)).toEqual([])
  stack.top!.close()
  // The login comes in two steps: the tokens alone don't say whose they are, and the dialog is
  // expected only after the user's data has been fetched.
  await auth.saveTokens(app.world.signIn(app.person, 'user'))
  await whenIdle()
  await quiet()
  await auth.fetchUserInfo()
  await expect.poll(() => stack.top!.args.title).toBe('报名费已支付')
})

test('a fee that is awaited without a page is asked for no more once its person has logged out', async () => {
  await quiet()
  const timers = vi.spyOn(globalThis, 'setTimeout')
  const isPaid = vi.fn(async () => false)
  const ended = whenPaid(detail.project!, isPaid, async () => {})
  await quiet()
  // Takes the wait between two questions, 3,000 ms, and ends it by hand after the logout. The
  // watch has to finish then without asking a second time.
  const [next] = timers.mock.calls.find(([, ms]) => ms === 3000)!
  await locator.get(AuthService).logout()
  next()
  await ended
  expect(isPaid).toHaveBeenCalledOnce()
})

test.each([
  ['before the tap', async () => {}],
  ['while they choose how to pay', async () => void (await tap())],
])('who has applied on another phone, %s, is asked for no money, and neither is anybody while that can\'t be known', async (_, prepare) => {
  await prepare()
  app.world.projects.applications.push({ id: 50_001, person: app.person, project, time: Date.now() })
  // Spoils one answer only: the first attempt stops with a toast and makes no order, and the tap
  // at the end gets the real status and reaches the chat.
  await obstruct('/apply/status')
  // In the second row the sheet is open already, so the check has to come after the choice as well
  // and not just at the tap.
  if (stack.top!.kind === 'sheet') stack.top!.close('wechat')
  else await tap()
  await expect.poll(() => toast).toBe('暂时无法确认报名状态，请稍后重试')
  await quiet()
  expect([orders(), stack.top!.kind]).toEqual([[], 'page'])
  expect(await tap()).toBe('chat')
})

test.each([['before', 0], ['while', 1]])('who hears %s their order is made that nobody can apply any more pays nothing', async (_, ordered) => {
  await tap()
  // The number is both how many questions pass and how many orders are expected. With 0 the next
  // question already hears -1 and no order is made; with 1 that question passes, the order is
  // made, and the one after it stops the payment.
  await obstruct('/apply/status', { ms: 0, times: ordered })          // lets the question before the order through
  await obstruct('/apply/status', { reply: { status: -1 } })
  stack.top!.close('wechat')
  await expect.poll(() => toast).toBe('该项目暂时不能报名')
  await quiet()
  expect([counts(), app.phone.asked.filter(asked => asked.startsWith('wechat pay'))]).toEqual([[0, ordered, 0], []])
})

/** As another phone of the same person would. */
function payElsewhere() {
  // Goes straight into the sandbox, so the phone keeps nothing about this order and can learn of
  // it only from the back end.
  const order = app.world.orders.open({ person: app.person, what: 'payment_verify', title: project.title, project, platform: 'wechat', amount: 100 })
  app.world.orders.end(order, 1)
}

test('a fee that was paid on another phone isn\'t charged again; where the application is refused, the person decides', async () => {
  payElsewhere()
  project.refusal = '名额已满'
  await look()
  await expect.poll(() => detail.isFeePaid).toBe(true)
  // The first tap uses the fee from elsewhere and is refused. The next asks first, giving the
  // reason: no leads to a new payment, yes tries the application again with the old fee. Since the
  // sheet is closed unanswered, one order is all there is.
  expect([await tap(), toast]).toEqual(['page', '名额已满'])
  expect([await tap(), stack.top!.args.content]).toEqual(['dialog', '刚才的报名没有成功：名额已满'])
  stack.top!.close(false)
  await expect.poll(() => stack.top!.kind).toBe('sheet')
  stack.top!.close()
  await quiet()
  project.refusal = undefined
  await tap()
  stack.top!.close(true)
  await expect.poll(() => stack.route).toBe('/chat/detail')
  expect(counts()).toEqual([1, 1, 1])
})

test.each([
  ['has gone back to them', {}, 'sheet', undefined],
  ['nobody knows of', { queryUrl: '' }, 'dialog', '正在确认上次的报名费'],
])('who was refused isn\'t told that they have paid a fee that %s', async (_, reply, next, title) => {
  await obstruct('/pay/prepare', { reply })
  project.refusal = '名额已满'
  const dialog = await goToPay()
  // A row without a title is the one where the back end can be asked: the fee is really paid, and
  // paid back after the refusal. In the other row nothing is paid, and only the person's word says
  // so.
  if (!title) end(1)
  await dialog.confirm()
  await expect.poll(() => detail.feeRefusal).not.toBe('')
  if (!title) orders()[0]!.status = 5
  expect([await tap(), stack.top!.args.title]).toEqual([next, title])
})

test.each([
  ['who has paid on another phone goes on to the application', 'chat', payElsewhere],
  ['a refund that is on its way counts as one', 'sheet', () => Object.assign(orders()[0]!, { status: 1, refundStatus: 1 })],
])('also where an order is left open on this one, %s', async (_, next, happen) => {
  (await goToPay()).leave()
  happen()
  await quiet()
  await look()
  expect(await tap()).toBe(next)
})

test('who pays again after a refusal isn\'t asked for more while that money is on its way', async () => {
  await payAndBeRefused()
  project.refusal = undefined
  expect(await tap()).toBe('dialog')
  // Turning down another try with the old fee is the person's own choice to pay anew. That is why
  // both orders may end up paid, [1, 2, 2], while the open second one still blocks a third.
  stack.top!.close(false)
  await expect.poll(() => stack.top!.kind).toBe('sheet')
  ;(await choose()).leave()
  await quiet()
  expect([await tap(), stack.top!.args.title]).toEqual(['dialog', '正在确认上次的报名费'])
  orderDialog().leave()
  end(1)
  await quiet()
  expect([await tap(), counts()]).toEqual(['chat', [1, 2, 2]])
})

test('who pays on another phone while this one waits for its order isn\'t led to pay here as well', async () => {
  expect(await tap()).toBe('sheet')
  // The other payment falls between the tap and the choice. The order is still made here, hence
  // [1, 2, 1], but the pay app is never asked to open.
  payElsewhere()
  stack.top!.close('wechat')
  await expect.poll(() => stack.route).toBe('/chat/detail')
  expect([counts(), app.phone.asked.filter(asked => asked.startsWith('wechat pay'))]).toEqual([[1, 2, 1], []])
})

test('who has paid is applied although a shortcut has closed all pages meanwhile', async () => {
  await goToPay()
  end(1)
  // No dialog is left to wait for the payment, and the pay app hasn't replied. The application
  // goes in all the same, and the person stays on the main page instead of being taken to the
  // chat.
  stack.replaceAll('/main')
  await expect.poll(() => toast).toBe('报名成功')
  expect([counts(), stack.route, stack.top!.kind]).toEqual([[1, 1, 1], '/main', 'page'])
})

test('a fee that Alipay has taken can\'t be called off on the next visit either', async () => {
  app.phone.alipayReply.resultStatus = '8000'
  const dialog = await goToPay('alipay')
  await expect.poll(() => dialog.isConfirming).toBe(true)
  dialog.leave()
  await quiet()
  await look()
  expect(await tap()).toBe('dialog')
  // That Alipay is still processing has to outlast the closed page, so the new dialog starts out
  // confirming.
  expect(orderDialog().isConfirming).toBe(true)
})

test('an order that the back end has closed by itself says so to whoever asks, and makes room for the next one', async () => {
  const dialog = await goToPay()
  end(4)
  await dialog.confirm()
  expect(dialog.isOver).toBe(true)
  dialog.leave()
  await quiet()
  // The tap has cleared the toast, so the closing is told again here, and the sheet shows that the
  // old order no longer stands in the way.
  expect([await tap(), toast]).toEqual(['sheet', '订单已关闭'])
})

test('where nobody tells that an order is closed it can be given up, but only by the person', async () => {
  await obstruct('/app/pay/orders', { status: 500, times: 99 })
  ;(await goToPay()).leave()
  end(4)
  await quiet()
  // Turning the question down keeps the order, and the next tap shows its dialog again; agreeing
  // drops it, and the next tap offers a new payment.
  for (const [isGivenUp, next] of [[false, 'dialog'], [true, 'sheet']] as const) {
    expect(await tap()).toBe('dialog')
    const { top: layer } = stack
    const cancelled = orderDialog().cancel()
    // Cancelling puts a question on top of the order's dialog. Closing before it is there would
    // answer the dialog instead.
    await expect.poll(() => stack.top).not.toBe(layer)
    stack.top!.close(isGivenUp)
    await cancelled
    if (!isGivenUp) orderDialog().leave()
    await quiet()
    expect(await tap()).toBe(next)
    stack.top!.close()
    await quiet()
  }
})

// The first five replies spoil the preparation, so no order exists. The last spoils the answer to
// an order that the back end has already made, hence the 1.
test.each<[string, path: string, reply: object, said: string, ordered: number]>([
  ['no preparation', '/pay/prepare', { data: 'no' }, '获取支付信息失败', 0],
  ['no address', '/pay/prepare', { submitUrl: null }, '支付通道暂不可用', 0],
  ['an address that must not have the token', '/pay/prepare', { queryUrl: 'https://elsewhere.example/query' }, '支付通道暂不可用', 0],
  ['another way to pay', '/pay/prepare', { rechargeType: 'bank' }, '不支持的支付方式', 0],
  ['a refusal', '/pay/prepare', { code: 7009, msg: '该项目暂停收款' }, '该项目暂停收款', 0],
  ['no order', '/pay/submit', { data: 'no' }, '下单失败', 1],
])('%s: the person reads why, and pays nothing', async (_, path, reply, said, ordered) => {
  await obstruct(path, { reply: reply as Record<string, unknown> })
  await tap()
  stack.top!.close('alipay')
  await expect.poll(() => toast).toBe(said)
  await quiet()
  expect([counts(), stack.route, detail.applying]).toEqual([[0, ordered, 0], '/job/detail', false])
})

test('who has applied on another phone meanwhile pays nothing', async () => {
  // The page was loaded before this, so what it knows about the application is out of date and the
  // tap has to ask again.
  app.world.projects.applications.push({ id: 50_001, person: app.world.people[0]!, project, time: Date.now() })
  expect(await tap()).toBe('chat')
  expect(orders()).toEqual([])
})

test('without a way to pay nothing is asked', async () => {
  locator.get(DeviceConfigService).config!.payChannels.forEach(channel => { channel.appId = '' })
  expect([await tap(), toast]).toEqual(['page', '无法获得支付校验'])
})

test('who leaves the page before the order is there is not sent to pay, and can begin anew at once', async () => {
  await obstruct('/pay/submit', { ms: 1000 })
  await tap()
  stack.top!.close('wechat')
  await expect.poll(() => app.world.log.some(request => request.endsWith('/pay/prepare'))).toBe(true)
  await look()
  expect(await tap()).toBe('sheet')
  await quiet()
  // The late answer still brings an order, but it belongs to a page that is gone: it neither opens
  // the pay app nor disturbs the new sheet.
  expect([stack.top!.kind, orders().length, app.phone.asked.filter(asked => asked.startsWith('wechat'))]).toEqual(['sheet', 1, []])
})

test('who leaves at once while an earlier fee is looked for can begin anew, too', async () => {
  await payAndBeRefused()
  await quiet()
  // Emptied so that the poll below finds the question of this tap and not one from the earlier
  // payment.
  app.world.log.length = 0
  await obstruct('/pay/query', { ms: 1000 })
  void onApplyTap(detail)
  await expect.poll(() => app.world.log.some(request => request.includes('/pay/query'))).toBe(true)
  await look()
  expect([await tap(), toast]).toEqual(['page', project.refusal])
})

test.each([
  [{ queryUrl: '' }, 0, 'chat'],
  [{ queryUrl: '' }, -2, 'sheet'],
])('where nobody can be asked (%j), the pay app\'s %i leads to the %s', async (reply, errCode, next) => {
  await obstruct('/pay/prepare', { reply })
  await goToPay()
  // Without an address to ask, the pay app's reply is all the phone goes by: 0 leads on to the
  // application, -2 gives the order up.
  if (!errCode) end(1)
  inWechat(errCode)
  if (next === 'sheet') {
    await expect.poll(() => stack.top!.kind).toBe('page')
    expect(await tap()).toBe(next)
  } else await expect.poll(() => stack.route).toBe('/chat/detail')
})

test('an order that nobody can cancel is given up by the person alone, also when the pay app reports a refusal', async () => {
  await obstruct('/pay/prepare', { reply: { cancelUrl: '' } })
  await goToPay()
  inWechat(-2)
  await expect.poll(() => stack.top!.args.title).toBe('放弃这笔订单吗？')
  // Keeps the order, which is paid only after this. Had it been dropped on the pay app's word,
  // that payment would have been lost to the application.
  stack.top!.close(false)
  end(1)
  orderDialog().leave()
  await quiet()
  await look()
  expect(await tap()).toBe('chat')
  expect(counts()).toEqual([1, 1, 1])
})

test('where nobody can be asked, who says too early that they have paid can still pay, and apply', async () => {
  await obstruct('/pay/prepare', { reply: { queryUrl: '' } })
  const dialog = await goToPay()
  await dialog.confirm()
  await quiet()
  // The phone believes the person, but the back end checks for itself and files nothing. The next
  // visit therefore ends in a second order, the one that gets paid.
  expect(counts()).toEqual([0, 1, 0])
  await look()
  await insist()
  expect(counts()).toEqual([1, 2, 1])
})

// An address passes if its origin is that of one of the app's own services, or if it is https on a
// listed pay host. The port counts, so merchant.example passes only with 8443. What stands before
// an @ isn't the host, and an address without a host is refused.
test.each([
  ['https://api.example/pay/query', true],
  ['https://merchant.example:8443/query', true],
  ['https://pay.example/query', true],
  ['http://app.example/api/query', true],
  ['http://api.example/pay/query', false],
  ['http://pay.example/query', false],
  ['https://merchant.example/query', false],
  ['https://api.example@elsewhere.example/query', false],
  ['https://api.example.elsewhere.example/query', false],
  ['/pay/query', false],
  ['https://', false],
])('the token may go to %s: %s', (address, may) => {
  vi.stubGlobal('location', new URL('http://app.example/'))
  // The relative /api takes its origin from the page's address, which is why plain http passes for
  // app.example and not for api.example.
  Object.assign(settings, { userApi: 'https://api.example/v1', merchantApi: 'https://merchant.example:8443', activityApi: '/api', payHosts: 'pay.example, bank.example' })
  expect(mayGetToken(address)).toBe(may)
  settings.payHosts = ''
})
