import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/settings'
import { startApp, stopServers } from '@/testing/start-app'
import { webAddress } from './web-address'
import { WebPageController } from './web-page-controller'

beforeEach(async () => {
  await startApp()
  vi.stubGlobal('location', new URL(settings.webHost))
})
afterEach(() => void vi.useRealTimers())
afterAll(() => {
  vi.unstubAllGlobals()
  stopServers()
})

function open(url?: string) {
  const page = new WebPageController()
  page.onInit({ url, title: '隐私政策' })
  return page
}

test('only the web\'s own addresses open, and unencrypted ones only from the app\'s origin', () => {
  const own = settings.webHost
  expect(['https://example.com/a?b#c', `${own}/a`, '/a', '//example.com'].map(webAddress)).toEqual([
    'https://example.com/a?b#c', `${own}/a`, `${own}/a`, undefined,
  ])
  for (const text of ['', 'example.com', 'http://example.com', 'javascript:alert(1)', 'data:text/html,x', `blob:${own}/1`, 'file:///etc', 'weixin://']) {
    expect(webAddress(text), text).toBeUndefined()
  }
})

test('a document that is there shows; what is not says so, and can be tried again', async () => {
  const page = open('/api/app/protocol/privacy.html')
  page.onPageFinished()
  const missing = open('/nothing')
  missing.onPageFinished()                   // a frame calls its error page finished too
  await expect.poll(() => missing.failed).toBe(true)
  expect([page.failed, page.address]).toEqual([false, `${settings.webHost}/api/app/protocol/privacy.html`])
  expect(open().failed).toBe(true)

  void missing.load()
  expect(missing.failed).toBe(false)
  await expect.poll(() => missing.failed).toBe(true)
})

test('a page that takes too long counts as failed, one that has come does not', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const [slow, quick] = [open('/api/app/protocol/privacy.html'), open('/api/app/protocol/privacy.html')]
  quick.onPageFinished()
  vi.advanceTimersByTime(20_000)
  expect([slow.failed, quick.failed]).toEqual([true, false])
})
