import { stack } from '@/core/stack'
import type { OrderArgs, OrderEnd } from './order-controller'
import OrderDialog from './OrderDialog.vue'

/** What the dialog says about one kind of payment. */
export interface OrderTexts {
  /** Of an order that the person hasn't just made. */
  title?: string
  /** While the payment is awaited. */
  hint: string
  cancelText: string
  paidText: string
  /** It can't be paid any more. */
  over: string
}

/**
 * Shows how an order stands, and answers its certain end; nothing when the person has left it open.
 * `mayGoBack` is for those that the back key must not close.
 */
export const showOrderDialog = (args: OrderArgs & OrderTexts, mayGoBack?: () => boolean) =>
  stack.show<OrderEnd>('dialog', OrderDialog, { ...args }, { closesOutside: false, mayGoBack }).result
