/*
 * Uploads the pictures of a form to the sandbox back end and checks what the list holds
 * afterwards. Each test starts with a fresh app, a signed-in user and an empty list, and counts
 * requests through `app.world.log`. The cases are a partial failure, the question that follows it,
 * and a page closed or an account changed while files are still going out.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import { stack } from '@/core/stack'
import { Stopped } from '@/core/stopped'
import { platform } from '@/platform'
import { obstruct } from '@/testing/obstruct'
import { startApp, stopServers } from '@/testing/start-app'
import { FormPictures } from './form-pictures'

let app: Awaited<ReturnType<typeof startApp>>
let pictures: FormPictures
beforeEach(async () => {
  app = await startApp()
  await app.signIn()
  pictures = new FormPictures({ anySize: true })
})
afterAll(stopServers)

/**
 * Every file is called `a.gif`, whatever its content, so it is the bytes that get one refused.
 */
const add = async (...parts: BlobPart[]) => {
  const { path } = await platform.files.keep(new Blob(parts), 'a.gif')
  pictures.list = [...pictures.list, path]
  return path
}
const addresses = (...numbers: number[]) => numbers.map(number => expect.stringMatching(new RegExp(`/sandbox/upload/${number}$`)))

test('files give way to their addresses in their places, and another try uploads only what is missing', async () => {
  // `show` marks these as known, so even `blob:1` goes back untouched and is never uploaded.
  const known = ['https://a/1.webp', '/upload/1.webp', '//cdn/1.webp', 'blob:1']
  pictures.show(known)
  // 6,000,000 bytes exceed the usual 5,242,880; `anySize` lets them through.
  const [first, broken] = [await add('GIF89a', new Uint8Array(6_000_000)), await add('no picture')]
  await add('GIF89a')

  await expect(pictures.upload()).rejects.toThrow('图片无法识别，请换一张')
  expect(pictures.list).toEqual([...known, ...addresses(1), broken, ...addresses(2)])
  expect(pictures.addresses).toEqual([...known, ...addresses(1, 2)])
  expect(pictures.failed).toEqual([broken])
  expect(await platform.files.read(first)).toBeUndefined()

  // The second try finds one file left that is not known, the broken one, hence a single new
  // request.
  const sent = app.world.log.length
  await expect(pictures.upload()).rejects.toThrow()
  expect(app.world.log).toHaveLength(sent + 1)
})

// `false` is the button that sends without the picture; `undefined` is a dialog left without an
// answer, which must not send.
test.each([[false, true], [undefined, false]])('after a failure the answer %s to the question for another try means that the form is sent: %s', async (answer, sent) => {
  await add('GIF89a')
  await add('no picture')
  const asked = pictures.uploadOrAsk()
  await expect.poll(() => stack.top?.kind).toBe('dialog')
  stack.top!.close(answer)
  expect(await asked).toBe(sent)
  expect(pictures.addresses).toEqual(addresses(1))
})

test('what was sent goes on without its page, but never in another\'s name', async () => {
  await add('GIF89a')
  await add('GIF89a')
  await obstruct('/file/upload', { ms: 100 })
  const uploaded = pictures.uploadOrAsk()
  pictures.close()
  expect(await uploaded).toBe(true)
  expect(pictures.addresses).toEqual(addresses(1, 2))

  pictures = new FormPictures({ anySize: true })
  await add('GIF89a')
  await add('GIF89a')
  await obstruct('/file/upload', { ms: 100 })
  const refused = pictures.uploadOrAsk()
  // The person is checked before each file: the first is already on its way, the second stops the
  // loop. With the two uploads from above that makes three.
  await app.signIn(app.world.people[1])
  await expect(refused).rejects.toThrow(Stopped)
  expect([stack.top, app.world.log.filter(line => line.endsWith('/file/upload')).length]).toEqual([undefined, 3])
})
