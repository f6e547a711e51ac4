import type { Person } from '../people/people'
import type { Project } from '../projects/project'
import type { Projects } from '../projects/projects'

/** What a user has paid for, or was about to. */
export interface Order {
  orderNo: string
  person: Person
  project: Project
  platform: string
  /** In fen. */
  amount: number
  /** 0 waits for the payment, 1 is paid, 2 refused, 3 cancelled, 4 closed, 5 paid back. */
  status: 0 | 1 | 2 | 3 | 4 | 5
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

/** All that users pay for. Whatever is charged adds its order, and changes it as the payment goes on. */
export class Orders {
  private made?: Order[]

  constructor(private readonly world: { readonly people: readonly Person[], readonly projects: Projects }) {}

  /** The newest last. */
  get all() {
    return this.made ??= this.earlier()
  }

  private earlier(): Order[] {
    const { people: [me], projects } = this.world
    return Array.from({ length: EARLIER }, (_, age) => {
      const { paidBackAfter, ...state } = states[age % states.length]!
      const createTime = Date.now() - age * 6 * DAY - 50 * MINUTE
      const auditTime = state.status === 1 || state.status === 5 ? createTime + MINUTE : undefined
      return {
        ...state, person: me!, project: projects.all[(age + 1) * STEP]!, orderNo: `P${createTime}${1000 + age}`,
        platform: platforms[age % platforms.length]!, amount: amounts[age % amounts.length]!,
        createTime, auditTime, refundTime: paidBackAfter && createTime + paidBackAfter,
      }
    }).reverse()
  }
}
