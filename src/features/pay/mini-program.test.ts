/*
 * Checks in a started app that the mini program opens only once the texts name both its id and its
 * path.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { platform } from '@/platform'
import { ImTexts } from '@/services/config/im-texts'
import { startApp, stopServers } from '@/testing/start-app'
import { hasMiniProgramQrConfig, openMiniProgram } from './mini-program'

afterAll(stopServers)

test('a publisher is added in the mini program that the back end names, if it names one', async () => {
  await startApp()
  const open = vi.spyOn(platform.wechat, 'openMiniProgram')
  const im = locator.put(ImTexts)
  // The texts arrive after the start, and the spread below needs them.
  await expect.poll(() => im.texts).toBeDefined()
  expect([hasMiniProgramQrConfig(), await openMiniProgram('https://a.cn/1?b')]).toEqual([false, false])
  im.texts = { ...im.texts!, miniProgramAppid: 'gh_1', miniProgramDisQrCodePath: 'pages/add' }
  expect([hasMiniProgramQrConfig(), await openMiniProgram('https://a.cn/1?b')]).toEqual([true, true])
  // A single call proves that the first attempt never reached WeChat; the address is encoded
  // whole, so its own ? becomes %3F.
  expect(open.mock.calls).toEqual([['gh_1', 'pages/add?qrcodeUrl=https%3A%2F%2Fa.cn%2F1%3Fb']])
})
