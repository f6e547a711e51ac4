/*
 * Registers the routes by which people sign in, refresh, change a password and switch between the
 * user and merchant sides. Requested codes wait in world.codes under scene and phone until
 * takeCode spends them, while sessions, tokens and switch codes are left to the world. Handlers
 * shared by both sides are written once and registered on each, and two controls cut tokens or
 * sessions short.
 */
import type { Call, Servers } from '../endpoint'
import { Refusal } from '../refusal'
import type { World } from '../world'

export const SMS_CODE = '123456'
type Scene = 'LOGIN' | 'RESET_PWD' | 'DEACTIVATE'

/** A code serves once, and only what it was sent for. For the login everybody has one without asking. */
export function takeCode({ codes }: World, phone: string, code: string, scene: Scene) {
  // The && binds first: a wrong code is refused before anything is deleted, so a typing mistake
  // doesn't use up the waiting entry. LOGIN never looks at the set. For RESET_PWD the entry
  // "RESET_PWD 13800138000" must be there, and deleting it makes a second try fail.
  if (code !== SMS_CODE || scene !== 'LOGIN' && !codes.delete(`${scene} ${phone}`)) throw new Refusal(1002, '验证码错误')
}

/**
 * Asking twice for the same scene and phone leaves one entry in the set, good for one use.
 */
const sendCode = ({ world, query }: Call) => void world.codes.add(`${query.scene} ${query.phone}`)
const receiver = { phone: 'text', scene: 'text' } as const

function changePassword({ world, body }: Call) {
  const person = world.personByPhone(body.phone)
  if (!person) throw new Refusal(1001, '该手机号未注册')
  // Comes after the check for the phone, so an unregistered number spends no code, and before the
  // change, so a refusal leaves the old password.
  takeCode(world, body.phone, body.code, 'RESET_PWD')
  person.password = body.newPassword
}
const newPassword = { phone: 'text', code: 'text', newPassword: 'text' } as const

/** The ways into an account and out of it, and from one side of it to the other. */
export function login({ user, merchant, control, world }: Servers) {
  user('POST', '/app/auth/sms-code', { query: receiver }, sendCode)
  merchant('POST', '/merchant/auth/sms-code', { as: 'merchant', query: receiver }, sendCode)
  user('POST', '/app/auth/login-sms', { body: { phone: 'text', code: 'text', deviceId: 'text' } }, ({ world, body }) => {
    takeCode(world, body.phone, body.code, 'LOGIN')
    // A phone that nobody has yet gets an account by signing in.
    return world.signIn(world.personByPhone(body.phone) ?? world.addPerson(body.phone), 'user')
  })
  user('POST', '/app/auth/login-pwd', { body: { phone: 'text', password: 'text', deviceId: 'text' } }, ({ world, body }) => {
    const person = world.personByPhone(body.phone)
    // Somebody without a password gets the same answer as an unknown phone, and cannot enter this
    // way.
    if (!person?.password || person.password !== body.password) throw new Refusal(1003, '账号或密码错误')
    return world.signIn(person, 'user')
  })
  user('POST', '/app/auth/login-oneclick', { body: { accessToken: 'text', deviceId: 'text' } }, ({ world, body }) => {
    // "carrier-13800138000" yields 13800138000. Without a match the empty array leaves phone
    // undefined, which is refused below.
    const [, phone] = /^carrier-(1\d{10})$/.exec(body.accessToken) ?? []
    if (!phone) throw new Refusal(1004, '一键登录失败')
    return world.signIn(world.personByPhone(phone) ?? world.addPerson(phone), 'user')
  })
  user('PUT', '/app/user/password-sms', { body: newPassword }, changePassword)
  merchant('PUT', '/merchant/profile/password-sms', { as: 'merchant', body: newPassword }, changePassword)
  user('POST', '/app/auth/logout', { as: 'user' }, () => undefined)
  user('POST', '/app/auth/invitation/ulink-launch', { sealed: true, body: { inviteCode: 'text', rawData: 'text' } }, () => undefined)

  // The identity is passed on to refresh and redeemSwitchCode, so each side gets a session of its
  // own kind.
  for (const [api, own, identity] of [[user, '/app', 'user'], [merchant, '/merchant', 'merchant']] as const) {
    api('POST', `${own}/auth/refresh`, { query: { refreshToken: 'text' } }, ({ world, query }) => world.refresh(query.refreshToken!, identity))
    api('POST', `${own}/auth/generate-switch-code`, { as: identity }, ({ world, me }) => world.switchCode(me))
    api('POST', `${own}/auth/login-switch`, { query: { phone: 'text', code: 'text' } }, ({ world, query }) =>
      world.redeemSwitchCode(query.phone!, query.code!, identity))
  }

  control('expireTokens', 'bool', () => world.expireAccessTokens())
  control('endSessions', 'bool', () => world.endSessions())
}
