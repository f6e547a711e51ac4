/*
 * Checks the about page's menu and its hidden channel dialog in a started app. `openAbout` writes
 * the configuration into the test world and has it fetched before the controller is used, because
 * the menu is built from it.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { startApp, stopServers } from '@/testing/start-app'
import { AboutUsController } from './about-us-controller'

afterAll(stopServers)

async function openAbout(config = {}) {
  const { world, storage } = await startApp()
  Object.assign(world.config, config)
  await locator.get(DeviceConfigService).fetchConfig()
  return { about: locator.use(AboutUsController, stack.open('/mine/about')), storage }
}

// The order is the menu's own: `about_us` is configured first but comes second. The empty
// `privacy_policy` gets no entry.
test('the menu names what there is, licences last', async () => {
  const { about } = await openAbout({
    protocols: { about_us: 'a', privacy_policy: '', user_agreement: 'u' }, businessLicenseImg: 'b', hrServiceLicenseImg: 'h',
  })
  expect([...about.documents, ...about.licences].map(({ title }) => title)).toEqual(['用户协议', '关于我们', '营业执照', '人力资源许可证'])
})

test('ten quick taps on the logo show the channel; a pause begins them anew', async () => {
  const { about, storage } = await openAbout()
  await storage.setString('xj_custom_channel_code', 'friends')
  // Faked only now, so that the app starts with real timers.
  vi.useFakeTimers()
  const tap = (times: number) => {
    for (let tapped = 0; tapped < times; tapped++) {
      vi.advanceTimersByTime(1900)
      about.tapLogo()
    }
  }
  // Taps 1900 ms apart stay within the gap of 2000. Nine are forgotten in the pause, so the next
  // nine open nothing and only one more makes ten.
  tap(9)
  vi.advanceTimersByTime(2000)
  tap(9)
  expect(stack.top?.kind).toBe('page')
  tap(1)
  expect([stack.top?.kind, stack.top?.args]).toEqual(['dialog', { code: 'friends' }])
  stack.top!.close()
  // The dialog has set the count back to zero, so nine further taps are too few.
  tap(9)
  expect(stack.top?.kind).toBe('page')
})
