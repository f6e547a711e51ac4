/*
 * Saves pictures and videos through `MediaSaveUtil` into a simulated album and checks the toast,
 * the names that arrived and which files remain. The app is started once for all tests, so
 * `reachedAlbum` is emptied before each. Downloads really run against the sandbox; only
 * `saveToGallery` is replaced.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { currentToast } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import { settings } from '@/settings'
import { startApp, stopServers } from '@/testing/start-app'
import { MediaSaveUtil } from './media-save-util'

let video: string
const reachedAlbum: string[] = []
beforeAll(async () => {
  await startApp()
  video = `${settings.webHost}/sandbox/media/shop.mp4`
})
// Emptied in place, because the mock pushes into this same array.
beforeEach(() => void reachedAlbum.splice(0))
afterAll(stopServers)

/** The album of a phone that answers as told; it notes the names of what it is given. */
function album(answer: keyof typeof answers) {
  // The name has to be read during the call: a downloaded file is removed as soon as the album has
  // answered.
  return vi.spyOn(platform.media, 'saveToGallery').mockImplementation(async path => {
    reachedAlbum.push((await platform.files.read(path))!.name)
    return answers[answer]()
  })
}
const answers = {
  saves: () => true,
  refuses: () => false,
  fails: (): boolean => { throw new Error('no space') },
}

// A refusal gives the same permission text for every operation, while an exception gives the
// operation's own failure text.
test.each([
  ['saveNetworkVideo', 'saves', '视频已保存到相册'],
  ['saveNetworkVideo', 'refuses', '保存失败，请检查权限'],
  ['saveNetworkVideo', 'fails', '视频保存失败'],
  ['saveNetworkImage', 'saves', '图片已保存到相册'],
  ['saveNetworkImage', 'fails', '保存失败'],
] as const)('%s with an album that %s: "%s", and no temporary file stays', async (operation, answer, text) => {
  const saved = album(answer)
  await MediaSaveUtil[operation](video)
  expect(currentToast.value?.text).toBe(text)
  expect(reachedAlbum).toEqual([expect.stringMatching(operation === 'saveNetworkVideo' ? /^VID_\d+\.mp4$/ : /^IMG_\d+$/)])
  // The path that the album was given last must lead nowhere now, also after a refusal or an
  // exception.
  expect(await platform.files.read(saved.mock.lastCall![0])).toBeUndefined()
})

test('a picture of this phone is saved and stays', async () => {
  album('saves')
  const { path } = await platform.files.keep(new Blob(['picture']), 'photo.jpg')
  await MediaSaveUtil.saveLocalImage(path)
  expect([currentToast.value?.text, reachedAlbum]).toEqual(['图片已保存到相册', ['photo.jpg']])
  expect(await platform.files.read(path)).toBeDefined()
})

// An empty address or path is turned down before any work starts; `missing` becomes an address
// with nothing behind it, so there the download itself fails.
test.each([
  ['saveNetworkVideo', '', '视频地址无效'],
  ['saveNetworkVideo', 'missing', '视频保存失败'],
  ['saveNetworkImage', '', '图片地址无效'],
  ['saveLocalImage', '', '图片文件不存在'],
  ['saveLocalImage', 'blob:gone', '图片文件不存在'],
] as const)('%s("%s") says "%s" and saves nothing', async (operation, from, text) => {
  album('saves')
  await MediaSaveUtil[operation](from === 'missing' ? `${video}.gone` : from)
  expect([currentToast.value?.text, reachedAlbum]).toEqual([text, []])
})
