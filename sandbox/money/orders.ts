import type { Person } from '../people/people'
import type { Project } from '../projects/project'
import type { Projects } from '../projects/projects'
import { Refusal } from '../refusal'

export type Platform = 'wechat' | 'alipay'

/** By which WeChat knows the company behind the app. */
export const MCH_ID = '1900000109'

/** 0 waits for the payment, 1 is paid, 2 refused, 3 cancelled, 4 closed, 5 paid back. */
export type OrderStatus = 0 | 1 | 2 | 3 | 4 | 5

/** What somebody has paid for, or was about to. */
export interface Order {
  orderNo: string
  person: Person
  /** Users pay before some applications; merchants for points, for the check of their name, and for what web pages sell. */
  what: 'payment_verify' | 'recharge' | 'auth_card' | 'shop'
  title: string
  /** That the application is for. */
  project?: Project
  platform: string
  /** In fen. */
  amount: number
  status: OrderStatus
  /** Of a paid one: -1 stays paid, 1 is being paid back, 2 has been, 3 could not be. */
  refundStatus?: -1 | 1 | 2 | 3
  statusName?: string
  refundError?: string
  createTime: number
  auditTime?: number
  refundTime?: number
}

const MINUTE = 60_000
const DAY = 1440 * MINUTE

/** Each way in which an order can stand, and how long after its payment it was paid back. */
const states: (Pick<Order, 'status' | 'refundStatus' | 'statusName' | 'refundError'> & { paidBackAfter?: number })[] = [
  { status: 1, refundStatus: -1 },
  { status: 0 },
  { status: 1, refundStatus: 1, statusName: '退款中' },
  { status: 1, refundStatus: 3, statusName: '退款失败', refundError: '原支付账户已注销，款项无法原路退回，请联系在线客服处理' },
  { status: 1, refundStatus: 2, statusName: '部分退款', paidBackAfter: 2 * DAY },
  { status: 5, paidBackAfter: DAY },
  { status: 2 },
  { status: 3 },
  { status: 4 },
]
const platforms = ['wechat', 'alipay', 'wechat', '云闪付']
const amounts = [990, 100, 1990, 50]
const EARLIER = 13
const STEP = 41

/** All that people pay for. */
export class Orders {
  private made?: Order[]
  private readonly deliveries = new Map<Order, () => void>()

  constructor(private readonly world: { readonly people: readonly Person[], readonly projects: Projects }) {}

  /** The newest last. */
  get all() {
    return this.made ??= this.earlier()
  }

  /** Begins an order; `deliver` gives the person what they have paid for. */
  open(order: Pick<Order, 'person' | 'what' | 'title' | 'project' | 'platform' | 'amount'>, deliver = () => {}): Order {
    const createTime = Date.now()
    const opened: Order = { ...order, orderNo: `P${createTime}${1000 + this.all.length}`, status: 0, createTime }
    this.all.push(opened)
    this.deliveries.set(opened, deliver)
    return opened
  }

  find(orderNo: string, person?: Person): Order {
    const order = this.all.find(order => order.orderNo === orderNo && (!person || order.person === person))
    if (!order) throw new Refusal(404, '订单不存在')
    return order
  }

  /** Only an order that is still open can end. */
  end(order: Order, status: Exclude<OrderStatus, 0 | 5>) {
    if (order.status) throw new Refusal(7001, order.status === 1 ? '订单已支付' : '订单已关闭')
    order.status = status
    if (status !== 1) return
    Object.assign(order, { auditTime: Date.now(), refundStatus: -1 })
    this.deliveries.get(order)?.()
  }

  private earlier(): Order[] {
    const { people: [me], projects } = this.world
    return Array.from({ length: EARLIER }, (_, age): Order => {
      const { paidBackAfter, ...state } = states[age % states.length]!
      const createTime = Date.now() - age * 6 * DAY - 50 * MINUTE
      const auditTime = state.status === 1 || state.status === 5 ? createTime + MINUTE : undefined
      const project = projects.all[(age + 1) * STEP]!
      return {
        ...state, person: me!, what: 'payment_verify', title: project.title, project, orderNo: `P${createTime}${1000 + age}`,
        platform: platforms[age % platforms.length]!, amount: amounts[age % amounts.length]!,
        createTime, auditTime, refundTime: paidBackAfter && createTime + paidBackAfter,
      }
    }).reverse()
  }
}

/** With what the pay app is called. */
export function payForm({ orderNo, amount, title, platform, createTime }: Order) {
  const sign = orderNo.split('').reverse().join('')
  if (platform === 'alipay') {
    const order = { app_id: 'alipay-sandbox', out_trade_no: orderNo, total_amount: (amount / 100).toFixed(2), subject: title, sign }
    return { alipayOrderString: new URLSearchParams(order).toString() }
  }
  const timeStamp = String(Math.floor(createTime / 1000))
  return { wechatPrepayParams: { appId: 'wx-sandbox', partnerId: MCH_ID, prepayId: orderNo, package: 'Sign=WXPay', nonceStr: sign.slice(0, 12), timeStamp, sign } }
}
