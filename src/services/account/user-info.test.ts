/*
 * Checks how a profile and a token pair are read from JSON, and what of a profile survives being
 * stored.
 */
import { expect, test } from 'vitest'
import { LoginToken, UserInfo } from './user-info'

// In the last row `extra.sex` is text, so the 1 from the top level serves. `name` is held but
// can't be read anywhere, which puts it into `unread`; `phone` falls back to '' instead of null
// and is therefore not listed.
test.each([
  ['only an id', { id: 12345 }, { userId: '12345', phone: '', canFreePublish: false, nickname: null, sex: null }],
  ['an id of 64 bits', { userId: 9223372036854775807n }, { userId: '9223372036854775807' }],
  ['what stands in extra wins', { nickname: 'A', sex: 1, extra: { nickname: 'B', sex: 2 } }, { nickname: 'B', sex: 2 }],
  ['a null there does not', { nickname: 'A', extra: { nickname: null } }, { nickname: 'A' }],
  ['some keys have one place', { username: 'A', extra: { username: 'B' } }, { username: 'A' }],
  ['wrong values are absent', { phone: 138, sex: 1, extra: { sex: '1', name: {}, canFreePublish: 1 } }, { phone: '', sex: 1, name: null, canFreePublish: false, unread: ['name'] }],
])('a profile: %s', (_, json, profile) => {
  expect(UserInfo.fromJson(json)).toMatchObject(profile)
})

test.each([{ imUserSig: 1 }, { extra: 'none' }, { extra: { imUserId: 1 } }, { userId: true }, [], null])('%j is no profile', json => {
  expect(() => UserInfo.fromJson(json)).toThrow(TypeError)
})

test('the stored profile keeps its sixteen keys and is read back', () => {
  const profile = UserInfo.fromJson({ id: 7, phone: '13800138000', sex: 2, canFreePublish: true, topCardExpireTime: 'soon' })
  const stored = JSON.parse(JSON.stringify(UserInfo.toJson(profile)))
  expect(Object.keys(stored).join(' ')).toBe('userId username nickname avatar phone userCode userType status name sex identityTag '
    + 'birthDate wechatId wechatQrCodes imUserSig imUserId')
  // `toJson` drops `canFreePublish`, both `topCardExpireTime` values and `unread`, so reading back
  // gives their defaults: true turns into false, "soon" into ''.
  expect(UserInfo.fromJson(stored)).toEqual({ ...profile, canFreePublish: false, topCardExpireTime: '' })
})

test('a token pair', () => {
  expect(LoginToken.fromJson({ expireIn: 'never' })).toEqual({ accessToken: '', refreshToken: '' })
})
