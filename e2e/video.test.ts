/*
 * Plays videos in the app's player and checks the `video` element itself as well as the screen.
 * `openVideo` opens the player with a local path and a remote address, and `until` polls a
 * condition on the element. The cases differ in which of the two sources works: a dead local file
 * with a good address, an address that fails at first, a local file alone, and neither.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openWithModules } from './app'

const VIDEO = '/sandbox/media/shop.mp4'

/**
 * `localPath` is inserted as code and `remoteUrl` as the content of a string. That is why callers
 * quote the former once more, or pass an expression such as `await keep(...)`.
 */
async function openVideo(localPath: string, remoteUrl: string, prepare?: (page: Page) => Promise<unknown>) {
  const app = await openWithModules(`
    import { openVideoPlayer } from '/src/features/media/open-video-player.ts'
    import { platform } from '/src/platform/index.ts'
    const keep = async url => (await platform.files.keep(await (await fetch(url)).blob(), 'video.mp4')).path
    openVideoPlayer(${localPath}, '${remoteUrl}')`, { prepare })
  /** Waits until that is true of the `video`. */
  const until = (condition: string) => expect.poll(() => app.page.evaluate(`(video => video && ${condition})(document.querySelector('video'))`)).toBe(true)
  return { ...app, until }
}

/** A browser that wants a tap before it plays: the video stands still until then, and its controls stay. */
const wantsTap = (page: Page) => page.addInitScript(() => {
  const { play } = HTMLMediaElement.prototype
  HTMLMediaElement.prototype.play = function () {
    // Restored at the first call, so the player's own attempt fails and the next one, after the
    // tap, plays.
    HTMLMediaElement.prototype.play = play
    return Promise.reject(new DOMException('a tap first', 'NotAllowedError'))
  }
})

test('a video plays, waits under the thumb, ends, plays again and stops when something covers it', async () => {
  // The blob address leads nowhere, so what plays here comes from the remote address.
  const { page, settled, until } = await openVideo("'blob:gone'", VIDEO, wantsTap)
  const slider = page.getByRole('slider')
  await slider.waitFor()
  await settled()
  const bar = (await slider.boundingBox())!
  const thumbTo = (part: number) => page.mouse.move(bar.x + bar.width * part, bar.y + bar.height / 2, { steps: 5 })
  await thumbTo(0.5)
  // The thumb is held from here to `mouse.up`; starting playback meanwhile must not move the video
  // on under it.
  await page.mouse.down()
  await page.locator('.play').tap()
  await until('!video.paused')
  await thumbTo(1)                                    // past the end, and back
  await thumbTo(0.25)
  await page.waitForTimeout(500)                      // it would play on by now
  await until('Math.abs(video.currentTime - video.duration / 4) < 0.2')
  await page.mouse.up()
  // Released, it plays on from the quarter where the thumb was left.
  await until('video.currentTime > video.duration / 4 + 0.3')

  await slider.waitFor({ state: 'hidden' })
  await page.evaluate(() => document.querySelector('video')!.pause())          // or its controls would hide again
  await page.touchscreen.tap(180, 200)
  await slider.waitFor()
  // Leaves just 3% to play, so the end comes soon.
  await thumbTo(0.97)
  await page.mouse.down()
  await page.mouse.up()
  await page.locator('.play').tap()
  await until('video.ended')
  await page.locator('.play').tap()
  // Play at the end starts over: the position is back in the first half and moving.
  await until('video.currentTime < video.duration / 2 && !video.paused')

  await page.evaluate(() => (window as any).stack.open('/help'))
  await until('video.paused')
})

test('a video that does not come is asked for again', async () => {
  // The route reads this at each request, so changing it lets the retry through.
  let down = true
  const { tap, see, until } = await openVideo("''", VIDEO, page =>
    page.route(`**${VIDEO}`, route => down ? route.abort() : route.continue()))
  await see('视频加载失败').waitFor()
  down = false
  await tap('重试')
  await until('video.currentTime > 0')
})

test('a file of this phone, in a browser that wants a tap first: it plays, cannot be saved, and falls silent with its page', async () => {
  const { page, see, tap, until } = await openVideo(`await keep('${VIDEO}')`, '', wantsTap)
  await tap('保存')
  // Saving needs the remote address, which is empty here, although the local file plays.
  await see('视频地址无效').waitFor()
  await page.locator('.play').tap()
  await until('video.currentTime > 0')
  // Going back removes the element from the page; the handle still lets its state be read, as
  // sound could go on without it.
  const video = await page.$('video')
  await page.goBack()
  await see('马上登录').waitFor()
  expect(await video!.evaluate((video: HTMLVideoElement) => video.paused)).toBe(true)
})

test('without a file and an address it says so and lets one leave', async () => {
  const { top, see } = await openVideo("'blob:gone'", '')
  await see('视频地址无效').waitFor()
  await top.getByLabel('返回').tap()
  await see('马上登录').waitFor()
})
