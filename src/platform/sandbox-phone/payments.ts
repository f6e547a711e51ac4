import { windowDisk } from '../files/disk'
import { visitOtherApp } from './other-app'
import type { Visit } from './OtherApp.vue'
import { sandbox } from './sandbox-line'

type App = Visit['app']
type Choice = 'pay' | 'refuse' | 'silent' | 'late'
/** What the pay app tells the app of it. The order itself is for the back end, which hears of it from the pay app. */
export type Payment = 'paid' | 'refused' | 'failed' | 'processing' | undefined

/** Late money takes so long to arrive. */
const CLEARING = 5000
const choices: Record<App, Partial<Record<Choice, string>>> = {
  微信: { pay: '确认支付', refuse: '拒绝', silent: '支付，但不告诉应用' },
  支付宝: { pay: '确认付款', refuse: '拒绝', late: '付款，稍后到账' },
}

/** Stays open when the app dies meanwhile, and stands in front of its next run. */
const LEFT_OPEN = 'sandbox-payment'

export async function pay(app: App, orderNo: string): Promise<Payment> {
  windowDisk?.setItem(LEFT_OPEN, JSON.stringify([app, orderNo]))
  const choice = await ask(app, orderNo)
  windowDisk?.removeItem(LEFT_OPEN)
  if (choice === 'refuse') return 'refused'
  if (!choice) return undefined
  const isLate = choice === 'late'
  const isTaken = await sandbox.ask('pay', { orderNo, after: isLate ? CLEARING : 0 }).then(() => true, () => false)
  if (choice === 'silent') return undefined
  return !isTaken ? 'failed' : isLate ? 'processing' : 'paid'
}

async function ask(app: App, orderNo: string) {
  const { title, amount, isOpen } = await sandbox.ask<{ title: string, amount: number, isOpen: boolean }>('bill', { orderNo })
  const lines = [title, orderNo, ...isOpen ? [] : ['订单已结束']]
  return visitOtherApp({ app, title: `¥ ${(amount / 100).toFixed(2)}`, lines, choices: choices[app] })
}

export const hasPayApp = async (name: 'wechat' | 'alipay') => (await sandbox.ask<string[]>('payApps')).includes(name)

/** The app has died while a payment was open. */
export function reopenPayment() {
  const open = windowDisk?.getItem(LEFT_OPEN)
  if (open) void pay(...JSON.parse(open) as [App, string])
}
