import { afterAll, expect, test, vi } from 'vitest'
import { MainController } from '@/app/frames/main-controller'
import { locator } from '@/core/locator'
import { platform } from '@/platform'
import { startApp, stopServers } from '@/testing/start-app'
import { hasMiniProgramQrConfig, openMiniProgram } from './mini-program'

afterAll(stopServers)

test('a publisher is added in the mini program that the back end names, if it names one', async () => {
  await startApp()
  const open = vi.spyOn(platform.wechat, 'openMiniProgram')
  const main = locator.put(MainController)
  await expect.poll(() => main.imTexts).toBeDefined()
  expect([hasMiniProgramQrConfig(), await openMiniProgram('https://a.cn/1?b')]).toEqual([false, false])
  main.imTexts = { ...main.imTexts!, miniProgramAppid: 'gh_1', miniProgramDisQrCodePath: 'pages/add' }
  expect([hasMiniProgramQrConfig(), await openMiniProgram('https://a.cn/1?b')]).toEqual([true, true])
  expect(open.mock.calls).toEqual([['gh_1', 'pages/add?qrcodeUrl=https%3A%2F%2Fa.cn%2F1%3Fb']])
})
