import type { Servers } from '../endpoint'
import { holdsAuthCard } from '../money/recharge'
import { Refusal } from '../refusal'

/** The check of merchants' names: the back end's side, and that of the provider, who looks at their faces. */
export function faceAuth({ merchant, web, world }: Servers) {
  const as = 'merchant'
  /** The names on people's identity cards, which nobody else sees, by the merchant's id. */
  const legalNames = new Map<number, string>()
  const addressFor = (id: number, origin: string) => `${origin}/h5/face-auth?merchant=${id}&return=${encodeURIComponent(`${origin}/`)}`

  merchant('POST', '/merchant/auth/face-auth/submit', {
    as, query: { realName: 'text', idCard: 'text', idCardFront: 'text', idCardBack: 'text' },
  }, ({ me, origin, query: { realName, idCard } }) => {
    if (!realName || !idCard) throw new Refusal(400, '请填写姓名和身份证号码')
    if (world.verifiedFaces.has(me.id)) throw new Refusal(7005, '您已完成实名认证')
    if (Number(world.merchantInfo.authChargeSwitch) === 1 && !holdsAuthCard(world, me)) throw new Refusal(7006, '请先支付认证费用')
    legalNames.set(me.id, realName)
    return { url: addressFor(me.id, origin) }
  })
  merchant('GET', '/merchant/auth/face-auth/query', { as }, ({ me, origin }) => {
    if (world.verifiedFaces.has(me.id)) return { faceAuthStatus: 1 }
    return legalNames.has(me.id) ? { faceAuthStatus: 2, url: addressFor(me.id, origin) } : { faceAuthStatus: 0 }
  })
  merchant('GET', '/merchant/auth/face-status', { as }, ({ me }) => ({ faceAuthStatus: Number(world.verifiedFaces.has(me.id)), realName: legalNames.get(me.id) ?? me.name }))

  // The provider tells the back end first, and then sends the merchant back to the app.
  web.post('/h5/face-auth', context => {
    const person = world.people.find(({ id }) => String(id) === context.req.query('merchant'))
    if (!person) return context.notFound()
    world.verifiedFaces.add(person.id)
    world.ledger.of('merchant', person).move({ what: 'verification', belongsTo: `merchant ${person.id}`, changes: { auth_card: -1 } })     // if there is one
    return context.body(null, 204)
  })
}
