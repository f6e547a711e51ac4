/*
 * Drives the picture viewer, the gallery, saving and thumbnails in a browser page. `openPictures`
 * runs a script in the page, refuses requests for one path and returns the app together with
 * finger gestures and readings of the screen; `preview` narrows it to the picture of a chat
 * message. The tests poll `place` until the picture has come to rest and compare whole pixels.
 * Their numbers belong to a screen 375 wide and 812 high: a 750x500 picture is drawn as 375x250,
 * with (812 - 250) / 2 = 281 above it.
 */
import { expect, test } from 'vitest'
import { openWithModules } from './app'

const PICTURE = '/sandbox/picture/beach-750x500.svg'
type Point = [x: number, y: number]

async function openPictures(script: string, missing = '') {
  const app = await openWithModules(`import { openImageGallery } from '/src/features/media/open-image-gallery.ts'\n${script}`, {
    // Handed over as `prepare` because the script may ask for pictures as soon as it runs, too
    // early for a route added afterwards. `page.unrouteAll()` later makes the path reachable
    // again.
    prepare: page => page.route(url => url.pathname === missing, route => route.abort()),
  })
  const { page, context } = app
  const touch = await context.newCDPSession(page)
  // The points are those still on the glass, so `touchEnd` goes without any.
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...points: Point[]) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints: points.map(([x, y]) => ({ x, y })) })
  const tapAt = (point: Point) => Promise.all([send('touchStart', point), send('touchEnd')])       // at once, also on a busy machine
  const swipe = async (from: number, to: number) => {
    await send('touchStart', [from, 400])
    // Four even moves: from 330 to 30 the finger passes 255, 180 and 105.
    for (let step = 1; step <= 4; step++) await send('touchMove', [from + (to - from) * step / 4, 400])
    await send('touchEnd')
  }
  // The gallery keeps neighbouring slides in the document, marked as hidden. A locator looks
  // afresh at each use, so this one follows a swipe.
  const current = page.locator('.pswp__item[aria-hidden=false]')
  /** Where the picture lies, once it rests. */
  const place = async () => {
    const box = await current.locator('img').boundingBox()
    return box && [box.x, box.y, box.width, box.height].map(Math.round)
  }
  // Layers above the lowest one: 1 is the viewer alone, 2 the viewer with a sheet over it.
  const open = () => page.evaluate(() => (window as any).stack.layers.length - 1)
  return { ...app, send, tapAt, swipe, current, place, open }
}

const preview = (args: string, missing?: string) => openPictures(`stack.open('/chat/imagePreview', ${args})`, missing)

test('a picture zooms under a double tap, offers to be saved under a long press and closes under a tap', async () => {
  const { page, send, tapAt, place, open, tap, see, settled } = await preview(`{ remoteUrl: '${PICTURE}' }`)
  await expect.poll(place).toEqual([0, 281, 375, 250])
  await page.waitForSelector('.settled .viewer')

  // The first double tap doubles the picture around the finger: x becomes 100 - 2 × 100 = -100.
  // Its height of 500 still fits the screen and is centred, at (812 - 500) / 2 = 156. The second
  // double tap takes it back.
  for (const zoomed of [[-100, 156, 750, 500], [0, 281, 375, 250]]) {
    await Promise.all([tapAt([100, 400]), tapAt([100, 400])])
    await expect.poll(place).toEqual(zoomed)
  }

  await send('touchStart', [180, 600])
  await see('保存').waitFor()
  await settled()
  // The finger lifts only when the sheet rests. Two layers afterwards show that this neither
  // closes the sheet nor counts as a tap on the picture.
  await send('touchEnd')
  await settled()
  expect(await open()).toBe(2)
  await tap('取消')
  await expect.poll(open).toBe(1)
  // A sheet that is still leaving could take the next tap in place of the picture.
  await page.locator('.leaving').waitFor({ state: 'detached' })

  await tapAt([180, 600])
  await expect.poll(open).toBe(0)
  await page.locator('.pswp').waitFor({ state: 'detached' })
})

test('a picture that would be a stripe is as wide as the screen and begins at its top', async () => {
  const { place, send, settled } = await preview("{ remoteUrl: '/sandbox/picture/beach-300x3000.svg' }")
  await expect.poll(place).toEqual([0, 0, 375, 3750])
  await settled()
  await send('touchStart', [180, 600])
  // Ten moves drag the picture up by 200 in all; the check below asks for little more than half of
  // that.
  for (let y = 580; y >= 400; y -= 20) await send('touchMove', [180, y])
  await send('touchEnd')
  await expect.poll(async () => (await place())![1]).toBeLessThan(-100)
})

test('a file on the phone stands in for a picture that does not come, and saving still gets the picture itself', async () => {
  const { page, place, tap, see } = await preview(`{
    remoteUrl: '${PICTURE}',
    localPath: URL.createObjectURL(await (await fetch('/sandbox/picture/mine-300x300.svg')).blob()),
  }`, PICTURE)
  await expect.poll(place).toEqual([0, 219, 375, 375])
  // Saving has to reach the remote path, which was refused up to here.
  await page.unrouteAll()
  await tap('更多')
  // Listening starts before the tap, or a quick download would be missed.
  const download = page.waitForEvent('download')
  await tap('保存')
  await see('图片已保存到相册').waitFor()
  expect((await download).suggestedFilename()).toMatch(/^IMG_\d+\.svg$/)
})

test('an error page does not count as a saved picture, and a picture without a type gets its ending', async () => {
  const { page, see } = await openPictures("import { MediaSaveUtil } from '/src/features/media/media-save-util.ts'\nwindow.save = MediaSaveUtil.saveNetworkImage")
  const save = async (contentType: string, body: string) => {
    // Each call adds a route for the same path, and Playwright tries the latest first, so the
    // second answer covers the first. `latin1` makes one byte of each character; in UTF-8 `\xff`
    // would become two.
    await page.route('**/served', route => route.fulfill({ contentType, body: Buffer.from(body, 'latin1') }))
    await page.evaluate(() => (window as any).save('/served'))
  }
  await save('text/html', '<h1>登录</h1>')
  await see('保存失败').waitFor()
  const download = page.waitForEvent('download')
  // This type names no kind of picture, so the ending has to come from the bytes, which are how a
  // JPEG begins.
  await save('application/octet-stream', '\xff\xd8\xff\xe0')
  await see('图片已保存到相册').waitFor()
  expect((await download).suggestedFilename()).toMatch(/^IMG_\d+\.jpe?g$/)
})

test('a download ends with the page that shows it', async () => {
  const { page } = await preview("{ remoteUrl: '/sandbox/picture/slow-750x500.svg' }")
  await page.getByLabel('加载中').waitFor()
  // The loading sign shows that the request is under way; a request aborted on leaving is reported
  // as failed.
  const given = page.waitForEvent('requestfailed')
  await page.goBack()
  expect((await given).url()).toContain('slow')
})

test('without any picture there is nothing to save', async () => {
  const { page, tap, see } = await preview("{ localPath: '' }")
  await page.getByLabel('图片加载失败').waitFor()
  await tap('更多')
  expect(await see('保存').isDisabled()).toBe(true)
})

test('a gallery starts where it was asked to, counts along, and tries a broken picture again', async () => {
  const late = '/sandbox/picture/late-400x300.svg'
  const names = ['a-1x1', 'b-1x1', 'c-300x300']
  const pictures = [...names.map(name => `/sandbox/picture/${name}.svg`), late]
  const { page, swipe, current, place, open, see } = await openPictures(`openImageGallery(${JSON.stringify(pictures)}, 2)`, late)
  // The index 2 counts from zero, the label from one.
  await see('3 / 4').waitFor()
  await expect.poll(place).toEqual([0, 219, 375, 375])
  await page.waitForSelector('.settled .viewer')
  // The fourth picture has failed while the third is in view, hence `attached` and not visible.
  // Without this wait the swipe might bring its first try, not a second.
  await page.locator('[aria-label=图片加载失败]').waitFor({ state: 'attached' })

  await page.unrouteAll()
  await swipe(330, 30)
  await see('4 / 4').waitFor()
  await expect.poll(place).toEqual([0, 265, 375, 281])
  // There is no fifth picture, so the last one has to spring back to its place.
  await swipe(330, 30)
  await expect.poll(place).toEqual([0, 265, 375, 281])
  await swipe(30, 330)
  await see('3 / 4').waitFor()
  await current.getByLabel('图片加载失败').waitFor({ state: 'detached' })

  await page.goBack()
  await expect.poll(open).toBe(0)
})

test('a thumbnail takes the width that its picture asks for, and stays square without one', async () => {
  const { page } = await openPictures(`
    import ImageThumbnail from '/src/features/media/ImageThumbnail.vue'
    for (const name of ['wide-400x300', 'missing']) stack.show('sheet', ImageThumbnail, { url: '/sandbox/picture/' + name + '.svg', height: 120 })`)
  const widths = () => page.locator('.thumbnail').evaluateAll(all => all.map(({ clientWidth }) => clientWidth))
  await page.locator('.thumbnail svg').waitFor()
  // At a height of 120 a 400x300 picture asks for 120 × 400 / 300 = 160.
  await expect.poll(widths).toEqual([160, 120])
})
