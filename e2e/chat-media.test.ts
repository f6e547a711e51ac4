import { expect, test } from 'vitest'
import { openWithModules } from './app'

test('a video that was sent is played from the cloud, from any place, and its size is known before', async () => {
  const { page } = await openWithModules(`
    import { platform } from '/src/platform/index.ts'
    const { im } = await import('/src/platform/sandbox-phone/im.ts')
    Object.assign(window, { platform, im })`)
  await page.waitForFunction(() => 'im' in window)
  const sent = await page.evaluate(async () => {
    const { platform, im } = window as any
    const video = await platform.files.keep(await (await fetch('/sandbox/media/shop.mp4')).blob(), 'shop.mp4')
    const cover = await platform.media.videoThumbnail(video.path)
    await im.login('app_10003', 'sig-app_10003-0')
    const { data: created } = await im.createMessage({ videoPath: video.path, coverPath: cover.path })
    const { data } = await im.send(created, 'mch_10004')
    const player = document.createElement('video')
    player.src = data.video.url
    await new Promise(resolve => { player.onloadedmetadata = resolve })
    player.currentTime = player.duration * 0.8
    await new Promise(resolve => { player.onseeked = resolve })
    const { coverWidth, coverHeight, duration } = created.video
    return { place: player.currentTime / player.duration, videoWidth: player.videoWidth, length: player.duration, coverWidth, coverHeight, duration }
  })
  expect(sent.place).toBeCloseTo(0.8)
  expect(sent.duration).toBe(Math.round(sent.length))
  expect([sent.coverWidth, sent.coverHeight].every(Boolean)).toBe(true)
})
