/*
 * Drives the plain web page controller through addresses, failures, slow loading and face
 * verification. Each test gets a freshly started `app` and a `location` on the web host. `open`
 * starts a page through `onInit`, which does not wait for loading, so later outcomes are polled.
 * No frame runs here: the tests call `onPageFinished` themselves to play its part.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { currentToast } from '@/core/ui/notes/toast-util'
import { MerchantMainController } from '@/features/merchant/merchant-main-controller'
import { webAddress } from '@/services/web/web-address'
import { settings } from '@/settings'
import { quiet, startApp, stopServers } from '@/testing/start-app'
import { WebPageController } from './web-page-controller'

let app: Awaited<ReturnType<typeof startApp>>

beforeEach(async () => {
  app = await startApp()
  // A URL has the `origin`, `protocol` and `host` that address checks and the return host
  // comparison read, so it can stand in for the real location.
  vi.stubGlobal('location', new URL(settings.webHost))
})
afterEach(() => void vi.useRealTimers())
afterAll(stopServers)

function open(url?: string) {
  const page = new WebPageController()
  page.onInit({ url, title: '隐私政策' })
  return page
}

test('only the web\'s own addresses open, and unencrypted ones only where the app came that way', async () => {
  const own = settings.webHost
  expect(['https://example.com/a?b#c', `${own}/a`, '/a', 'http://example.com'].map(webAddress)).toEqual([
    'https://example.com/a?b#c', `${own}/a`, `${own}/a`, 'http://example.com/',
  ])
  // `example.com` has no leading slash, so it gets no base and does not parse. Those with a scheme
  // parse, but are turned away because it is neither https nor http.
  for (const text of ['', 'example.com', 'javascript:alert(1)', 'data:text/html,x', `blob:${own}/1`, 'file:///etc', 'weixin://']) {
    expect(webAddress(text), text).toBeUndefined()
  }
  vi.stubGlobal('location', new URL('https://app.example'))
  // The leading slash brings in the origin as base, and an address without a scheme takes over
  // that of the base, here https.
  expect(webAddress('//example.com')).toBe('https://example.com/')
  const page = open('http://example.com')
  await expect.poll(() => page.failed).toBe(true)
  expect([page.unencrypted, page.foreign]).toEqual([true, 'http://example.com/'])
})

test('the frame alone asks for the page; what is not there says so, and can be tried again', async () => {
  const page = open('/once?ticket=1')
  await expect.poll(() => app.world.log).toContain('HEAD /')
  page.onPageFinished()
  expect([page.failed, page.address]).toEqual([false, `${settings.webHost}/once?ticket=1`])
  // The check went to the root only. Asking for the address itself could use up a ticket that
  // works once, before the frame gets to it.
  expect(app.world.log.filter(path => path.includes('/once'))).toEqual([])
  expect(open().failed).toBe(true)

  page.onPageFinished({ title: '', host: '', status: 500 })      // a link in it leads to nowhere
  expect(page.failed).toBe(true)

  const silent = open('http://localhost:1/')
  silent.onPageFinished()                    // a frame calls its error page finished too
  await expect.poll(() => silent.failed).toBe(true)
  // Not awaited, so that the next line sees the failure cleared while the new attempt still runs.
  void silent.load()
  expect(silent.failed).toBe(false)
  await expect.poll(() => silent.failed).toBe(true)
})

test('a page that takes too long counts as failed, one that has come does not, nor one whose pictures are slow', async () => {
  // Only the timers that measure patience are faked; promises and requests go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const [slow, quick] = [open('/api/app/protocol/privacy.html'), open('/api/app/protocol/privacy.html')]
  quick.onPageFinished()
  vi.advanceTimersByTime(20_000)
  expect([slow.late, slow.failed, quick.late, quick.failed]).toEqual([true, true, false, false])
  // No `onPageFinished` follows this load, as when pictures are still on their way, yet another 20
  // seconds do not make it fail.
  await slow.load()
  vi.advanceTimersByTime(20_000)
  expect(slow.failed).toBe(false)
})

test('the face verification ends on the return host, once it has passed', async () => {
  const { world, person, storage } = app
  await storage.setString('xj_merchant_access_token', world.signIn(person, 'merchant').accessToken)
  const merchant = locator.put(MerchantMainController)
  stack.open('/main')
  const layer = stack.open('/webView', { url: 'https://provider.example/face', title: '', needCamera: true })
  const page = new WebPageController()
  page.onInit(layer.args, layer)
  const asked = () => world.log.filter(path => path.endsWith('face-auth/query')).length

  page.onPageFinished({ title: '', host: 'provider.example', status: 200 })
  page.onPageFinished({ title: '', host: location.host })
  await expect.poll(asked).toBe(1)
  expect(stack.top).toBe(layer)
  await quiet()

  world.verifiedFaces.add(person.id)
  page.onPageFinished({ title: '', host: location.host })
  // Two finishes in a row share one running query, so the count goes from 1 to 2 and not to 3.
  page.onPageFinished({ title: '', host: location.host })
  // Closing comes last in the check, so once this resolves the face status and the toast are
  // already set.
  await layer.result
  expect([asked(), merchant.faceStatus.isRealNameVerified, merchant.faceStatus.verifiedRealName, currentToast.value?.text]).toEqual([2, true, '林小满', '认证成功'])
})
