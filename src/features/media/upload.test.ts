/*
 * Follows a picture through `UploadUtil.uploadImage` and `uploadPicked`: size limit, choice of
 * back end, reading of the reply, message to the person and removal of the compressed copy. Most
 * cases send real requests to the sandbox, counted by `uploads`; where the reply or a lost
 * connection matters, `ApiClient.user.upload` is mocked instead. Each test has its own app and
 * signed-in user.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ApiClient } from '@/core/net/api-client'
import { currentToast } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import type { LocalFile } from '@/platform/files/files'
import { startApp, stopServers } from '@/testing/start-app'
import { uploadPicked } from './upload-picked'
import { UploadUtil } from './upload-util'

/**
 * The same 5 * 1024 * 1024 as in `UploadUtil`; the two must change together.
 */
const LIMIT = 5_242_880

let app: Awaited<ReturnType<typeof startApp>>
beforeEach(async () => {
  app = await startApp()
  await app.signIn()
})
// Without this a toast or a mocked `upload` would reach into the next test.
afterEach(() => {
  currentToast.value = undefined
  vi.restoreAllMocks()
})
afterAll(stopServers)

/** As large as told; it starts as a GIF does. */
const picture = (size = 10) => new Blob(['GIF89a', new Uint8Array(size - 6)], { type: 'image/gif' })
const keep = (content: Blob): Promise<LocalFile> => platform.files.keep(content, 'a.gif')
const uploads = () => app.world.log.filter(line => line.endsWith('/file/upload'))

test('a picture of exactly 5 MB is kept by the back end, a larger one is not even sent', async () => {
  const url = await UploadUtil.uploadImage((await keep(picture(LIMIT))).path)
  expect((await (await fetch(url)).arrayBuffer()).byteLength).toBe(LIMIT)

  // One byte more fails before the request is made, so the log still holds only the first upload.
  await expect(UploadUtil.uploadImage((await keep(picture(LIMIT + 1))).path)).rejects.toThrow('图片大小不能超过5M')
  expect(uploads()).toHaveLength(1)
})

test('a merchant uploads to the merchants’ back end', async () => {
  await app.storage.setString('xj_merchant_access_token', app.world.signIn(app.person, 'merchant').accessToken)
  expect(await uploadPicked(await keep(picture()), '上传失败', 'merchant')).toMatch(/^http/)
  expect(uploads()).toEqual(['POST /merchant-api/merchant/file/upload'])
})

// The address may come bare or as `url` of an object. Anything but a non-empty string is an error,
// even when the request itself succeeded.
test.each([
  ['https://a/1.webp', 'https://a/1.webp'],
  [{ url: 'https://a/2.webp' }, 'https://a/2.webp'],
  [{ url: null }, undefined], [{ url: 7 }, undefined], [[], undefined], [null, undefined], ['', undefined],
])('of the reply %j the address is %s', async (reply, url) => {
  vi.spyOn(ApiClient.user, 'upload').mockResolvedValue(reply)
  const uploaded = UploadUtil.uploadImage((await keep(picture())).path)
  await (url ? expect(uploaded).resolves.toBe(url) : expect(uploaded).rejects.toThrow('上传失败：返回数据格式错误'))
})

// Leaving the picker is no failure, so no toast appears. In the other two cases the error's own
// message is shown and the fallback text is not.
test.each([
  ['the picker is left', undefined, undefined],
  ['the back end refuses', new Blob(['nothing']), '图片无法识别，请换一张'],
  ['the picture is too large', picture(LIMIT + 1), '图片大小不能超过5M'],
])('when %s, the person reads why', async (_, content, text) => {
  const picked = content && await keep(content)
  expect(await uploadPicked(Promise.resolve(picked), '头像上传失败')).toBeUndefined()
  expect(currentToast.value?.text).toBe(text)
})

test('the smaller copy is uploaded and then removed, also after a failure', async () => {
  const picked = await keep(picture(1000))
  app.phone.picked = picture(100)                       // what the phone's compressor makes
  const compress = vi.spyOn(platform.media, 'compress')
  const url = await uploadPicked(picked, '头像上传失败')
  // 100 bytes instead of 1000 prove that the copy went out, not the picked file.
  expect((await (await fetch(url!)).arrayBuffer()).byteLength).toBe(100)

  // This error doesn't come from the back end, so the person reads the caller's fallback text.
  vi.spyOn(ApiClient.user, 'upload').mockRejectedValue(new Error('no connection'))
  await uploadPicked(picked, '头像上传失败')
  expect(currentToast.value?.text).toBe('头像上传失败')

  // `compress` ran once per upload; both copies must be gone, the one from the failed upload too.
  const copies = await Promise.all(compress.mock.results.map(result => result.value as Promise<LocalFile>))
  expect(await Promise.all(copies.map(copy => platform.files.read(copy.path)))).toEqual([undefined, undefined])
})
