/*
 * Runs both password controllers against a started test app and checks the returned flag, the
 * toast and the password that the person ends up with. `forgot` and `change` put a filled
 * controller in the locator, with single fields replaced by what a test is about. The last group
 * drives the channel dialog through the layer stack: `submit` opens it and finishes once it is
 * closed.
 */
import { afterAll, describe, expect, test } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { AppEnv } from '@/services/config/app-env'
import { settings } from '@/settings'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import { ChangePasswordController } from './change-password-controller'
import { ForgotPasswordController } from './forgot-password-controller'

afterAll(stopServers)

const toast = () => currentToast.value?.text
const filled = { phone: '13800138000', code: '123456', newPassword: 'new-pass', confirmPassword: 'new-pass' }
const forgot = (values: Partial<ForgotPasswordController> = {}) => Object.assign(locator.put(ForgotPasswordController), filled, values)
/**
 * `filled` also overwrites the phone that `onInit` takes from the account.
 */
const change = (values: Partial<ChangePasswordController> = {}) => Object.assign(locator.put(ChangePasswordController), filled, values)

test('a forgotten password is replaced without a login, a known one with it', async () => {
  const { person, signIn } = await startApp()
  await forgot().sendSmsCode()
  expect(await forgot().resetPassword()).toBe(true)
  expect(person.password).toBe('new-pass')

  await signIn()
  // Nothing has been assigned to this controller, so its phone can only come from `onInit`.
  expect(locator.put(ChangePasswordController).phone).toBe(person.phone)
  expect(await change({ newPassword: 'second', confirmPassword: 'second' }).submit()).toBe(false)       // the code has served
  await change().sendSmsCode()
  expect(await change({ newPassword: 'second', confirmPassword: 'second' }).submit()).toBe(true)
  expect(person.password).toBe('second')
})

// The last two texts of a row are the toasts of `forgot` and `change`; they differ only for the
// phone, whose fault each subclass words itself. With four characters, 9999 just meets the longer
// `shortestCode`, so the refusal comes from the back end; 999 would already stop `change` with
// 请输入验证码.
test.each<[string, Partial<typeof filled>, string, string]>([
  ['a short number', { phone: '138' }, '请输入11位手机号', '请输入正确的手机号'],
  ['no code', { code: '' }, '请输入验证码', '请输入验证码'],
  ['a long password', { newPassword: 'x'.repeat(17) }, '密码长度为6-16位', '密码长度为6-16位'],
  ['two different passwords', { confirmPassword: 'other' }, '两次密码输入不一致', '两次密码输入不一致'],
  ['a wrong code', { code: '9999' }, '验证码错误', '验证码错误'],
])('%s changes nothing and loses nothing', async (_, values, whenForgotten, whenChanged) => {
  const { person, signIn } = await startApp()
  await signIn()
  expect(await forgot(values).resetPassword()).toBe(false)
  expect(toast()).toBe(whenForgotten)
  expect(await change(values).submit()).toBe(false)
  expect(toast()).toBe(whenChanged)
  // A refused attempt keeps what was typed and releases `busy`, so the form can be sent again.
  expect(locator.get(ChangePasswordController)).toMatchObject({ ...filled, ...values, busy: false })
  expect(person.password).toBe('abc123')
})

test('a new password may hold although nobody says so', async () => {
  const { person } = await startApp()
  await forgot().sendSmsCode()
  // The request is carried out and only its answer is lost, so `false` means "not known" here, not
  // "unchanged".
  await obstruct('/password-sms', { lost: true })
  expect(await forgot().resetPassword()).toBe(false)
  expect([toast(), person.password]).toEqual(['没有收到答复，可能已经生效', 'new-pass'])
})

describe('the channel dialog', () => {
  async function open() {
    const { signIn, storage } = await startApp()
    const auth = await signIn()
    // Not awaited: `submit` stays pending until the dialog closes, so the promise is handed to the
    // test, which closes it first.
    const submitted = change({ newPassword: settings.channelPassword, confirmPassword: settings.channelPasswordRepeated }).submit()
    await expect.poll(() => stack.top?.kind).toBe('dialog')
    return { auth, submitted, storage, dialog: stack.top! }
  }

  test('takes another channel and signs out', async () => {
    const { auth, submitted, storage, dialog } = await open()
    dialog.close('abc')
    await submitted
    expect(toast()).toBe('渠道已修改为: abc，即将退出登录')
    expect([AppEnv.channelCode, storage.getString('xj_custom_channel_code')]).toEqual(['abc', 'abc'])
    expect(auth.isLoggedIn).toBe(false)
  })

  test('changes nothing for an empty one', async () => {
    const { auth, submitted, storage, dialog } = await open()
    dialog.close('')
    await submitted
    expect(storage.getString('xj_custom_channel_code')).toBeNull()
    expect(auth.isLoggedIn).toBe(true)
  })
})
