/*
 * Uploads pictures through the app's own picker and checks what the back end then serves: type,
 * size, orientation and animation. `openUploads` puts `uploadPicture` on the window, and `upload`
 * calls it, answers the file chooser and measures the picture behind the returned address. `photo`
 * draws test pictures in the browser, while `slowDown` stretches an upload so that the waiting and
 * the leaving can be watched.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openWithModules } from './app'
import { login } from './people'

const fromBase64 = (text: string) => Buffer.from(text, 'base64')
/** Red, then blue. */
const animatedGif = fromBase64('R0lGODlhAQABAIAAAP8AAAAA/yH5BAAKAAAALAAAAAABAAEAAAICRAEAIfkEAAoAAAAsAAAAAAEAAQAAAgJMAQA7')
const animatedWebp = fromBase64(`UklGRrQAAABXRUJQVlA4WAoAAAACAAAABwAABwAAQU5JTQYAAAD/////AABBTk1GQAAAAAAAAAAAAAcAAAcAAGQAAABWUDgg
KAAAAJABAJ0BKggACAAHQJYloAJ0ugADmAD+5Qr4J6lyj/43jwK8l2OgAABBTk1GQAAAAAAAAAAAAAcAAAcAAGQAAABWUDggKAAAAHABAJ0BKggACAAHQJYloAJ0AUAAAP7t
zt/+N4/yXf277eRGGdYAAAA=`)

/** Tells a viewer to turn the picture a quarter to the right, as a camera held upright does. */
const turned = fromBase64('/+EAIkV4aWYAAE1NACoAAAAIAAEBEgADAAAAAQAGAAAAAAAA')

/** A blue photo with a red corner at its upper left. */
async function photo(page: Page, width: number, height: number, mark = Buffer.of()) {
  // The bytes travel as base64 because `evaluate` hands back serialized values, not raw buffers.
  const jpeg = fromBase64(await page.evaluate(async ([width, height]) => {
    const canvas = new OffscreenCanvas(width, height)
    const context = canvas.getContext('2d')!
    context.fillStyle = '#00f'
    context.fillRect(0, 0, width, height)
    context.fillStyle = '#f00'
    // The corner covers a quarter of each side, so in the top row the left end is red and the
    // right end blue. A quarter turn to the right swaps the two, which is how `upload` can tell
    // whether the turn was applied.
    context.fillRect(0, 0, width / 4, height / 4)
    const bytes = new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg' })).arrayBuffer())
    return btoa(Array.from(bytes, byte => String.fromCharCode(byte)).join(''))
  }, [width, height] as const))
  // A JPEG opens with a two-byte start marker, and the Exif segment has to follow it. With the
  // empty default the photo stays as it was.
  return Buffer.concat([jpeg.subarray(0, 2), mark, jpeg.subarray(2)])
}

async function openUploads() {
  const phone = await openWithModules(`
    import { uploadPicked } from '/src/features/media/upload-picked.ts'
    import { platform } from '/src/platform/index.ts'
    window.uploadPicture = () => uploadPicked(platform.media.pickImage('gallery'), '头像上传失败')`)
  await login(phone)
  const { page } = phone

  /** Picks the file as a person does; answers what the back end then shows. */
  async function upload(name: string, mimeType: string, buffer: Buffer) {
    // Listening starts before the page opens the chooser, or the event could be missed.
    const chooser = page.waitForEvent('filechooser')
    // Not awaited here: it can't finish before the file is set further down.
    const shown = page.evaluate(async () => {
      const url = await (window as any).uploadPicture()
      // No address means that the upload failed or was given up; the tests below expect
      // `undefined` then.
      if (!url) return undefined
      const content = await (await fetch(url)).blob()
      const picture = await createImageBitmap(content)
      const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!
      context.drawImage(picture, 0, 0)
      // Lossy compression shifts colours a little, so half of the red channel decides, not an
      // exact value.
      const isRed = (x: number) => context.getImageData(x, 0, 1, 1).data[0]! > 128
      return {
        type: content.type, bytes: content.size, size: `${picture.width} × ${picture.height}`,
        red: [0, picture.width - 1].map(isRed),
      }
    })
    await (await chooser).setFiles({ name, mimeType, buffer })
    return shown
  }
  /** Makes the next upload take that long. */
  const slowDown = (ms: number) =>
    page.request.post(`${new URL(page.url()).origin}/sandbox/control`, { data: { obstacle: { path: '/app/file/upload', ms } } })
  return { ...phone, upload, slowDown }
}

test('photos of any shape arrive upright, whole and small', async () => {
  const { page, upload } = await openUploads()
  const webp = { type: 'image/webp', red: [true, false] }
  // Turned upright, 4000 × 3000 becomes 3000 × 4000, and scaled by 0.48 it is 1440 × 1920. The
  // later `red` overrides the one from `webp`, because the corner is now at the upper right.
  expect(await upload('a.jpg', 'image/jpeg', await photo(page, 4000, 3000, turned)))
    .toMatchObject({ ...webp, size: '1440 × 1920', red: [false, true] })
  // Fitting the long side into 1920 would leave a height of 240. Here the short side decides: 1500
  // becomes 1080, and 12000 × 0.72 is 8640.
  expect(await upload('panorama.jpg', 'image/jpeg', await photo(page, 12_000, 1500))).toMatchObject({ ...webp, size: '8640 × 1080' })
  // WebP allows at most 16383 pixels a side, so the height is cut to that and the width follows:
  // 1080 × 16383 / 20000 is 884.7, rounded to 885.
  expect(await upload('screenshot.jpg', 'image/jpeg', await photo(page, 1080, 20_000))).toMatchObject({ ...webp, size: '885 × 16383' })

  await page.evaluate(() => {                          // an iPhone's browser writes a PNG when it is asked for WebP
    const { convertToBlob } = OffscreenCanvas.prototype
    // Without a type `convertToBlob` writes PNG. Requests for JPEG pass unchanged, so `photo`
    // still works and the app can fall back to JPEG.
    OffscreenCanvas.prototype.convertToBlob = function (format) { return convertToBlob.call(this, format?.type === 'image/webp' ? {} : format) }
  })
  expect(await upload('a.jpg', 'image/jpeg', await photo(page, 400, 300))).toMatchObject({ ...webp, type: 'image/jpeg', size: '400 × 300' })
})

test('animated pictures arrive as they are', async () => {
  const { upload } = await openUploads()
  // Drawing the file on a canvas would keep a single frame; the equal byte count shows that it was
  // not encoded again.
  expect(await upload('a.gif', 'image/gif', animatedGif)).toMatchObject({ type: 'image/gif', bytes: animatedGif.length })
  expect(await upload('a.webp', 'image/webp', animatedWebp)).toMatchObject({ type: 'image/webp', bytes: animatedWebp.length })
})

test('the person sees that the upload is working, and why it failed', async () => {
  const { see, upload, slowDown } = await openUploads()
  await slowDown(2000)
  // Left running, so that the notice can be seen before the result is awaited.
  const uploaded = upload('a.gif', 'image/gif', animatedGif)
  await see('上传中...').waitFor()
  expect(await uploaded).toBeTruthy()

  // The padding alone is 5 MB, so the GIF in front of it takes the file just over the limit. As
  // GIFs are not shrunk, it can't be brought below it.
  expect(await upload('large.gif', 'image/gif', Buffer.concat([animatedGif, Buffer.alloc(5 * 1024 * 1024)]))).toBeUndefined()
  await see('图片大小不能超过5M').waitFor()
  expect(await upload('broken.jpg', 'image/jpeg', Buffer.from('no picture'))).toBeUndefined()
  await see('图片无法识别，请换一张').waitFor()
})

test('nobody has to wait for an upload on a dead line', async () => {
  const { page, see, tap, upload, slowDown } = await openUploads()
  // The cancel button and the back key must do the same: abort the request, yield no address and
  // show no error.
  for (const leave of [() => tap('取消'), () => page.goBack()]) {
    await slowDown(5000)
    // Playwright reports an aborted request as failed. The listener has to be there before the
    // person leaves.
    const given = page.waitForEvent('requestfailed')
    const uploaded = upload('a.gif', 'image/gif', animatedGif)
    await see('上传中...').waitFor()
    await leave()
    expect(await uploaded).toBeUndefined()
    expect((await given).url()).toMatch(/upload$/)
    await see('上传中...').waitFor({ state: 'detached' })
    // Checked once the notice is gone: leaving on purpose is not an error to report.
    expect(await page.locator('.toast').count()).toBe(0)
  }
})
