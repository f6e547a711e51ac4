import type { PayResult } from '../pay-service'
import { keptOrder, type KeptOrder } from './kept-order'
import type { Order } from './order-controller'
import { showOrderDialog, type OrderTexts } from './show-order-dialog'

/** One kind of payment. */
export interface Payment<O extends KeptOrder> extends Omit<OrderTexts, 'title' | 'hint'> {
  /** What it pays for. There is one order for it at a time. */
  what: string
  orderFor: (kept: O) => Order
  /** What the dialog says of an order from before. */
  earlier: Required<Pick<OrderTexts, 'title' | 'hint'>>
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

/**
 * Has an order paid, once. One from before comes first; else `make` asks the person whatever they have to choose, looks once more
 * whether the payment is still needed, and has the back end make a new one. Answers the certain end, or none when the person has left the order open.
 */
export async function payOrder<O extends KeptOrder>(payment: Payment<O>, make: () => Promise<NewOrder<O> | undefined>) {
  const { what, orderFor, earlier, mayGoBack, outlastsPayment, waiting = work => work, ...texts } = payment
  const kept = await waiting(keptOrder<O>(what))
  const before = await kept.read()
  const made = before ? undefined : await make()
  if (!before && !made) return undefined
  const order = before ?? await kept.begin(made!.order)
  const watched = orderFor(order)
  const isNew = order.orderNo === made?.order.orderNo                  // and not begun in another window of the app, meanwhile
  // What was paid may have been paid back since.
  const known = isNew ? undefined : await waiting(watched.ask().catch(() => order.isPaid && 'paid'))
  const shown = { ...texts, ...isNew ? made : earlier, ...kept.clearing(order), order: watched }
  const end = known === 'paid' ? known : await showOrderDialog(shown, mayGoBack)
  if (end === 'paid' && outlastsPayment) await kept.update(order, { isPaid: watched.isBelieved ? undefined : true, taken: undefined } as Partial<O>)
  else if (end) await kept.forget(order)
  return { order, end, isNew }
}
