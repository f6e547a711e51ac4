/*
 * Opens the update dialog the way the main frames and the about page do, and works it through the
 * AppUpdate found in the layer's arguments. The dialog's closing rules, the download, the check of
 * the address and the about page's messages are covered in turn. Each test starts a fresh app on
 * the about page, so a page lies on top until a dialog opens.
 */
import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { AboutUsController } from '@/features/mine/about/about-us-controller'
import { platform } from '@/platform'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import type { AppUpdate } from './app-update'
import { AppVersionInfo } from './app-version-info'
import { showAboutUpdateDialog, showUpdateDialog } from './show-update-dialog'

afterAll(stopServers)

const toast = vi.spyOn(ToastUtil, 'show')
let app: Awaited<ReturnType<typeof startApp>>
beforeEach(async () => {
  // The spy is shared by the whole file, and lastCall would otherwise still hold a message from
  // the test before.
  toast.mockClear()
  app = await startApp()
  stack.replaceAll('/mine/about')
})

const apk = 'https://dl.example.com/quorrima.apk'
const dialog = async () => {
  await expect.poll(() => stack.top?.kind, { timeout: 4000 }).toBe('dialog')
  return stack.top!
}
async function offer(details: Record<string, unknown>, show = showUpdateDialog) {
  void show(AppVersionInfo.fromJson({ downloadUrl: apk, ...details }))
  const layer = await dialog()
  return { layer, update: layer.args.update as AppUpdate }
}

// The frame goes by popUp and ignores status; the about page does the reverse. The finished
// download changes only the back key: it locks the frame's optional dialog, and opens the about
// page's forced one.
test.each([
  { by: 'the frame', show: showUpdateDialog, info: { popUp: 1, status: 'force' }, outside: true, back: true, backAfterwards: false },
  { by: 'the frame', show: showUpdateDialog, info: { popUp: 2 }, outside: false, back: false, backAfterwards: false },
  { by: 'the about page', show: showAboutUpdateDialog, info: { status: 'optional', popUp: 2 }, outside: true, back: true, backAfterwards: true },
  { by: 'the about page', show: showAboutUpdateDialog, info: { status: 'force' }, outside: false, back: false, backAfterwards: true },
])('$info offered by $by', async ({ show, info, outside, back, backAfterwards }) => {
  const { layer, update } = await offer(info, show)
  expect([layer.closesOutside, layer.mayGoBack()]).toEqual([outside, back])
  // The first call downloads and the second installs, so the phone is asked for one thing only at
  // the end.
  await update.proceed()
  expect([layer.closesOutside, layer.mayGoBack()]).toEqual([outside, backAfterwards])
  await update.proceed()
  expect(app.phone.asked).toEqual([`install /files/${apk}`])
})

test('a download shows how far it is, starts once, and can be tried again', async () => {
  const { update } = await offer({ popUp: 1 })
  let started = 0
  // Reports 37 percent at once, then fails a timer turn later, which leaves a gap in which the
  // second tap falls.
  platform.updates.download = async (_, onProgress) => {
    started++
    onProgress(0.37)
    await new Promise(resolve => setTimeout(resolve))
    throw new Error('no connection')
  }
  // Not awaited, so the next call meets a running download. It returns without effect because
  // `downloading` is set before the first wait.
  const download = update.proceed()
  await update.proceed()
  expect([update.downloading, update.progress]).toEqual([true, 0.37])
  await download
  expect([update.downloading, started, toast.mock.lastCall]).toEqual([false, 1, ['下载失败']])
})

// The script address ends in .apk and is still turned down, since the address is checked before
// its ending. Plain http fails because its origin isn't the app's own. With ?v=2 the text no
// longer ends in .apk, so it is opened outside instead of downloaded.
test.each([
  ['', '下载地址不存在', []],
  ['not an address', '下载地址无效', []],
  ['javascript:alert(1)//x.apk', '下载地址无效', []],
  ['http://dl.example.com/quorrima.apk', '下载地址无效', []],
  ['https://dl.example.com/quorrima.apk?v=2', undefined, ['open https://dl.example.com/quorrima.apk?v=2']],
])('the address "%s" gives %s', async (downloadUrl, text, asked) => {
  const { update } = await offer({ downloadUrl, popUp: 1 })
  await update.proceed()
  expect([toast.mock.lastCall?.[0], update.downloadedPath, app.phone.asked]).toEqual([text, undefined, asked])
})

describe('the check on the about page', () => {
  test('opens the dialog for an update', async () => {
    app.world.version = { status: 'optional', versionCode: '1.5.0' }
    void locator.put(AboutUsController).checkUpdate()
    expect(((await dialog()).args.update as AppUpdate).info.versionCode).toBe('1.5.0')
  })

  // The about page ignores popUp, so the first row counts as up to date. A number for versionCode
  // or a text for safeMode breaks the strict reading, even though safeMode isn't kept, and reads
  // like a failed request.
  test.each([
    [{ status: 'none', popUp: 1 }, '当前已是最新版本'],
    [{ status: 'optional', versionCode: 15 }, '检查更新失败，请稍后重试'],
    [{ status: 'force', safeMode: 'yes' }, '检查更新失败，请稍后重试'],
    ['no answer', '检查更新失败，请稍后重试'],
  ])('with %o says "%s"', async (version, text) => {
    if (typeof version === 'string') await obstruct('/version/check')
    else app.world.version = version
    await locator.put(AboutUsController).checkUpdate()
    expect([toast.mock.lastCall, stack.top?.kind]).toEqual([[text], 'page'])
  })
})
