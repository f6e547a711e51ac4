/*
 * Lets a signed-in person end their account: the phone given must be their own, and a DEACTIVATE
 * code is spent before the world deactivates them.
 */
import type { Servers } from '../endpoint'
import { Refusal } from '../refusal'
import { takeCode } from './login'

/** People can end their account. */
export function ownAccount({ user }: Servers) {
  user('POST', '/app/user/deactivate', { as: 'user', body: { phone: 'text', code: 'text' } }, ({ world, me, body }) => {
    if (body.phone !== me.phone) throw new Refusal(1005, '请填写当前账号的手机号')
    takeCode(world, body.phone, body.code, 'DEACTIVATE')
    world.deactivate(me)
  })
}
