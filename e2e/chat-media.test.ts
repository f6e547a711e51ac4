/*
 * Sends media through the app's own modules inside the page and examines what comes out at the
 * other end. The video passes from a kept file to a message and on to a player that reads the
 * address in the sent message. The photo is put together by hand, given to the file chooser and
 * read back after the app has made it lighter.
 */
import { expect, test } from 'vitest'
import { openWithModules } from './app'

test('a video that was sent is played from the cloud, from any place, and its size is known before', async () => {
  const { page } = await openWithModules(`
    import { locator } from '/src/core/locator.ts'
    import { platform } from '/src/platform/index.ts'
    import { ZoChatService } from '/src/services/im/zo-chat-service.ts'
    const { im } = await import('/src/platform/sandbox-phone/im.ts')
    await locator.get(ZoChatService).ensureOnline()                      // or the guest's login would end the one below
    Object.assign(window, { platform, im })`)
  // The script above waits for the service before it hands over its modules, so loading the page
  // is not enough.
  await page.waitForFunction(() => 'im' in window)
  const sent = await page.evaluate(async () => {
    const { platform, im } = window as any
    const video = await platform.files.keep(await (await fetch('/sandbox/media/shop.mp4')).blob(), 'shop.mp4')
    const cover = await platform.media.videoThumbnail(video.path)
    await im.login('app_10003', 'sig-app_10003-0')
    // Size and length are taken from the message as created, before it is sent, since a chat needs
    // them to lay out the bubble.
    const { data: created } = await im.createMessage({ videoPath: video.path, coverPath: cover.path })
    const { data } = await im.send(created, 'mch_10004')
    const player = document.createElement('video')
    player.src = data.video.url
    await new Promise(resolve => { player.onloadedmetadata = resolve })
    // Jumping to 80 percent makes the player ask for a later part of the file; where that cannot
    // be served, it does not arrive at 0.8.
    player.currentTime = player.duration * 0.8
    await new Promise(resolve => { player.onseeked = resolve })
    const { coverWidth, coverHeight, duration } = created.video
    return { place: player.currentTime / player.duration, videoWidth: player.videoWidth, length: player.duration, coverWidth, coverHeight, duration }
  })
  expect(sent.place).toBeCloseTo(0.8)
  // The message carries whole seconds.
  expect(sent.duration).toBe(Math.round(sent.length))
  expect([sent.coverWidth, sent.coverHeight].every(Boolean)).toBe(true)
})

test('a photo goes into a chat upright, smaller, and without the place where it was taken', async () => {
  const { page } = await openWithModules("import { platform } from '/src/platform/index.ts'\nObject.assign(window, { platform })")
  // Drawn lying, 400 by 200, and at the highest quality, which leaves something to save.
  const plain = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(400, 200)
    canvas.getContext('2d')!.fillRect(0, 0, 200, 200)
    return Array.from(new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg', quality: 1 })).arrayBuffer()))
  })
  const turned = '49492a0008000000' + '0100' + '120103000100000006000000' + '00000000'         // what a camera notes when it is held upright
  const notes = Buffer.concat([Buffer.from('Exif\0\0'), Buffer.from(turned, 'hex'), Buffer.from('31.23N 121.47E')])
  // The length of a JPEG segment includes its own two bytes: 6 + 26 + 14 make 46 bytes of notes,
  // so 48 is written. The upper byte is fixed at 0, so the notes must stay below 254 bytes.
  const head = Buffer.from([0xff, 0xe1, 0, notes.length + 2])
  // The segment goes right after the two bytes that open a JPEG.
  const photo = Buffer.concat([Buffer.from(plain.slice(0, 2)), head, notes, Buffer.from(plain.slice(2))])

  // Waited for before the picking starts, or the chooser could open unnoticed.
  const chooser = page.waitForEvent('filechooser')
  // Not awaited yet, because it cannot end until the chooser below has been given its file.
  const picked = page.evaluate(async () => {
    const { platform } = window as any
    const { path, name, size } = await platform.media.lighten(await platform.media.pickImage('gallery'), 0.7)
    const picture = await createImageBitmap(await platform.files.read(path))
    return { name, size, shape: [picture.width, picture.height], text: await (await platform.files.read(path)).text() }
  })
  await (await chooser).setFiles({ name: 'IMG_1.jpg', mimeType: 'image/jpeg', buffer: photo })
  const { text, size, ...copy } = await picked
  // The sides have changed places, so the turn is now in the pixels and no longer needs the note.
  expect(copy).toEqual({ name: 'IMG_1.webp', shape: [200, 400] })
  expect([text.includes('121.47E'), size < photo.length]).toEqual([false, true])
})
