import type { Servers } from '../endpoint'
import { Refusal } from '../refusal'
import { takeCode } from './login'

/** What people do with their account: bind it to WeChat, or delete it. */
export function ownAccount({ user }: Servers) {
  user('GET', '/app/auth/binding-status', { as: 'user', query: { type: 'text' } }, ({ world, me }) => world.boundWechats.has(me.id))
  user('POST', '/app/account/binding/auth-code', { as: 'user', body: { payPlatform: 'text', authCode: 'text' } }, ({ world, me, body }) => {
    if (body.payPlatform !== 'wechat' || !body.authCode.startsWith('wx-')) throw new Refusal(1006, '授权码无效，请重新授权')
    world.boundWechats.add(me.id)
  })
  user('POST', '/app/user/deactivate', { as: 'user', body: { phone: 'text', code: 'text' } }, ({ world, me, body }) => {
    if (body.phone !== me.phone) throw new Refusal(1005, '请填写当前账号的手机号')
    takeCode(world, body.phone, body.code, 'DEACTIVATE')
    world.deactivate(me)
  })
}
