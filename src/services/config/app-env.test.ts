/*
 * Checks how the app's facts about itself are derived: the shortened version, the channel code
 * chosen from storage, and the user agent before and after the device is asked. AppEnv is one
 * shared object, so what a case sets lasts into the next.
 */
import { afterAll, expect, test } from 'vitest'
import { platform } from '@/platform'
import { startApp, stopServers } from '@/testing/start-app'
import { AppEnv } from './app-env'

afterAll(stopServers)

test.each([
  ['2.3.0', '2.3'], ['2.3.1', '2.3.1'], ['2.3', '2.3'], ['2.3.0.0', '2.3.0.0'], ['2.3.00', '2.3.00'],
])('version %s is sent as %s', (version, sent) => {
  expect(AppEnv.shortVersion(version)).toBe(sent)
})

test.each([
  [{}, 'huawei'],
  [{ xj_custom_channel_code: '', xj_channel_code: 'vivo' }, 'vivo'],
  [{ xj_custom_channel_code: 'own', xj_channel_code: 'vivo' }, 'own'],
])('with %j stored the channel is %s', async (stored, channel) => {
  // Set first, because init falls back on the value already held, which an earlier case may have
  // changed.
  AppEnv.channelCode = 'huawei'
  await startApp(phone => {
    // On the phone the keys carry the package name as a prefix, which init hands to StorageUtil
    // before it reads.
    for (const [key, value] of Object.entries(stored)) phone.stored.set(`com.norvek.quorrima_${key}`, value)
  })
  expect(AppEnv.channelCode).toBe(channel)
})

test('the user agent becomes the device\'s own, once', async () => {
  await startApp()
  expect(AppEnv.userAgent).toBe('com.norvek.quorrima/1.4.0+27')
  const { info } = platform.device
  platform.device.info = async () => ({ ...await info(), supportedAbis: [] })
  await AppEnv.buildUserAgent()
  const own = 'Android 14; SDK 34; Norvek N1; Build UP1A; ABI unknown; Device n1; Product n1; Hardware qcom; ID UP1A.1'
  expect(AppEnv.userAgent).toBe(own)
  platform.device.info = async () => { throw new Error('asked again') }
  await AppEnv.buildUserAgent()
  expect(AppEnv.userAgent).toBe(own)
})
