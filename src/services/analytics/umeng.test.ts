/*
 * Starts the app, swaps in a link service that reports an installation at once, and waits for the
 * outcome that the handler logs.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { platform } from '@/platform'
import { startApp, stopServers } from '@/testing/start-app'
import { initUmeng } from './umeng'

afterAll(stopServers)

test.each([
  ['https://example.com/i?inviteCode=A7', 'onUmengInstall: ulink-launch success'],
  ['https://example.com/i', 'onUmengInstall: inviteCode not found in uri'],
  ['A7', 'onUmengInstall: inviteCode not found in uri'],
])('an installation through %s: %s', async (uri, outcome) => {
  await startApp()
  platform.analytics.startLinkService = async (_key, _channel, { onInstall }) => {
    onInstall({ uri })
    return true
  }
  const logged = vi.spyOn(console, 'debug')
  await initUmeng('key')
  // initUmeng doesn't wait for the install handler, so the line may be logged after it has
  // returned.
  await expect.poll(() => logged.mock.calls.flat()).toContain(outcome)
})
