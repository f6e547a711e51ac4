import { Stopped } from '@/core/stopped'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { markPerson, markPlace, whileOnPage } from '@/services/account/presence'
import type { PayResult } from '../pay-service'
import { keptOrder, type KeptOrder } from './kept-order'
import type { Order, OrderEnd } from './order-controller'
import { showOrderDialog, type OrderTexts } from './show-order-dialog'

/** One kind of payment. */
export interface Payment<O extends KeptOrder> extends Omit<OrderTexts, 'title' | 'hint'> {
  /** What it pays for. There is one order for it at a time. */
  what: string
  orderFor: (kept: O) => Order
  /** How an order from before stands, or one that somebody says is paid, where more can tell than its own end. */
  lookBack?: (kept: O) => Promise<OrderEnd | undefined>
  /** What the dialog says of an order from before. */
  earlier: Required<Pick<OrderTexts, 'title' | 'hint'>>
  /** What the person reads when the money has gone back to them. */
  refunded: string
  mayGoBack?: () => boolean
  /** It is kept until what it was paid for has come, too. */
  outlastsPayment?: true
  /** Tells the page that the person has nothing to do but wait. */
  waiting?: <T>(work: Promise<T>) => Promise<T>
}

export interface NewOrder<O extends KeptOrder> {
  order: O
  pay: () => Promise<PayResult>
  hint: string
  endsWhenRefused?: true
}

/** Waits for what a payment needs, and ends the payment when the person has gone elsewhere meanwhile. */
export type Here = <T>(work: Promise<T>) => Promise<T>

/** Asks the person whatever they have to choose, and has the back end make an order. It was 'paid' when that has been done elsewhere. */
export type MakeOrder<O extends KeptOrder> = (here: Here) => Promise<NewOrder<O> | 'paid' | undefined>

/**
 * Has an order paid, once. One from before comes first; else `make` makes a new one, and looks before and after that whether the payment is still needed.
 * Answers the certain end, or none when the order was left open: by the person, or because the page `isGone` while they are still logged in.
 */
export async function payOrder<O extends KeptOrder>(payment: Payment<O>, make: MakeOrder<O>): Promise<{ order?: O, end?: OrderEnd, isNew?: boolean, isGone?: boolean }> {
  const { what, orderFor, lookBack = order => orderFor(order).ask(), earlier, refunded, mayGoBack, outlastsPayment, waiting = work => work, ...texts } = payment
  const [isStillHere, isSamePerson] = [markPlace(), markPerson()]
  const here: Here = work => waiting(whileOnPage(work))
  const kept = await here(keptOrder<O>(what))
  /** What was paid may have been paid back since. */
  const look = (order: O) => here(lookBack(order).catch(() => order.isPaid && 'paid'))
  let order = await here(kept.read())
  let known = order && await look(order)
  if (known === 'refunded' || known === 'unpaid') {
    ToastUtil.show(known === 'refunded' ? refunded : payment.over)
    await kept.forget(order!)
    order = known = undefined
  }
  let made
  if (!order) {
    made = await make(here)
    if (!made || made === 'paid') return { end: made }
    order = await kept.begin(made.order)
    if (order.orderNo !== made.order.orderNo) {          // begun in another window of the app, meanwhile
      made = undefined
      known = await look(order)
    }
  }
  if (!isStillHere()) throw new Stopped()
  const watched: Order = { confirm: () => lookBack(order!), ...orderFor(order) }
  const shown = { ...texts, ...made ?? earlier, ...kept.clearing(order), order: watched }
  const end = known === 'paid' ? known : await showOrderDialog(shown, mayGoBack)
  if (end === 'paid' && outlastsPayment) await kept.update(order, { isPaid: watched.isBelieved ? undefined : true, taken: undefined } as Partial<O>)
  else if (end) await kept.forget(order)
  if (end === 'refunded') ToastUtil.show(refunded)
  return { order, end, isNew: Boolean(made), isGone: !end && isSamePerson() && !isStillHere() }
}
