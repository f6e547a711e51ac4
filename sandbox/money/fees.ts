/*
 * Takes a project's fee in steps: prepare signs the order's data, submit checks the signature and
 * opens the order, and query and cancel then work by its number. Nothing is stored between prepare
 * and submit, so all that submit needs travels in the signed data.
 */
import { createHmac, randomUUID } from 'node:crypto'
import type { Servers } from '../endpoint'
import { Refusal } from '../refusal'
import { payForm, type Platform } from './orders'

/**
 * New at each start, so what was signed before a restart is refused after it.
 */
const KEY = randomUUID()
const sign = (...parts: unknown[]) => createHmac('sha256', KEY).update(parts.join('\n')).digest('hex')

/** The fee that some projects ask for before an application. The app carries a signed order from one service to the other. */
export function fees({ user }: Servers) {
  const as = 'user'
  user('POST', '/app/pay/prepare', { as, body: { amount: 'int', title: 'text', businessType: 'text', businessId: 'text', rechargeType: 'text' } },
    ({ world, me, origin, body: { rechargeType, businessId } }) => {
      const { id, needPaymentVerify, paymentVerifyAmount = 0 } = world.projects.byId(businessId)
      if (!needPaymentVerify) throw new Refusal(7002, '该项目无需支付')
      // The amount is the project's own, not the one in the request.
      const bizData = JSON.stringify({ person: me.id, project: id, amount: paymentVerifyAmount })
      const timestamp = Date.now()
      return {
        bizData, rechargeType, timestamp, signature: sign(bizData, rechargeType, timestamp),
        submitUrl: `${origin}/api/pay/submit`, queryUrl: `${origin}/api/pay/query`, cancelUrl: `${origin}/api/pay/cancel`,
      }
    })
  // No identity is asked for here; the payer is the person named in bizData.
  user('POST', '/pay/submit', { body: { bizData: 'text', rechargeType: 'text', timestamp: 'int', signature: 'text' } }, ({ world, body }) => {
    const { bizData, rechargeType, timestamp, signature } = body
    // The parts must come in the same order as in prepare, or no signature would match.
    if (signature !== sign(bizData, rechargeType, timestamp)) throw new Refusal(7003, '订单签名无效')
    const { person, project: id, amount } = JSON.parse(bizData) as { person: number, project: number, amount: number }
    const project = world.projects.byId(id)
    const order = world.orders.open({
      person: world.people.find(({ id }) => id === person)!, what: 'payment_verify', title: project.title, project, platform: rechargeType as Platform, amount,
    })
    return { order: { orderNo: order.orderNo }, payForm: payForm(order) }
  })
  // Only status 1 is a success; an order with another status is told as waiting.
  user('GET', '/pay/query', { as, query: { orderNo: 'text' } }, ({ world, me, query }) => ({
    result: world.orders.find(query.orderNo!, me).status === 1 ? 'success' : 'waiting',
  }))
  user('POST', '/pay/cancel', { as, body: { orderNo: 'text' } }, ({ world, me, body }) => world.orders.end(world.orders.find(body.orderNo, me), 3))
}
