/*
 * Sends pictures and videos between phones of one sandbox, and loads them back over real HTTP from
 * a server that runs for the whole suite. Files are kept in the browser's storage, made into
 * messages and then sent. The tests share two accounts, and the first expects a history of nothing
 * but its own message, so it has to run before the others.
 */
import { serve, type ServerType } from '@hono/node-server'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { browserFiles } from '@/platform/files/files'
import { ElemType, type Im, type ImMessage } from '@/platform/sdks/im'
import { settings } from '@/settings'
import { obstruct } from '@/testing/obstruct'
import { Phone } from '@/testing/phone'
import { createSandbox } from '../sandbox'

const { app, world, phones } = createSandbox()
const [user, publisher] = ['app_10003', 'mch_10004']
let server: ServerType
beforeAll(async () => {
  // Port 0 lets the system pick a free port, which is known only once the server listens.
  const port = await new Promise<number>(resolve => { server = serve({ fetch: app.fetch, port: 0 }, info => resolve(info.port)) })
  settings.webHost = `http://localhost:${port}`
})
afterAll(() => server.close())

async function openApp(userID: string): Promise<Im> {
  const im = new Phone(phones).im!
  await im.login(userID, world.im.signature(userID))
  return im
}
const keep = async (content: string, type: string) => (await browserFiles.keep(new Blob([content], { type }), 'file')).path
/**
 * An empty range sends no header, and so asks for the whole file.
 */
const load = (url: string, range?: string) => fetch(settings.webHost + url, { headers: range ? { Range: range } : {} })

test('a picture is known before it is sent, and the other side finds it in the cloud', async () => {
  const [here, there] = [await openApp(user!), await openApp(publisher!)]
  const imagePath = await keep('picture', 'image/png')
  const { data: created } = await here.createMessage({ imagePath })
  expect(created).toMatchObject({ elemType: ElemType.image, image: { localPath: imagePath, imageList: [{ width: 300, height: 400 }, {}] } })

  // The first send fails on the obstructed path. The second sends the same created message and
  // keeps its msgID.
  await obstruct('/sandbox/im/files')
  expect((await here.send(created!, publisher!)).code).not.toBe(0)
  const { data: sent } = await here.send(created!, publisher!)
  expect(sent).toMatchObject({ msgID: created!.msgID, image: { localPath: imagePath, imageList: [{ width: 300, height: 400 }, {}] } })
  // Exactly one message shows that the failed attempt left nothing behind.
  expect((await here.getC2CHistory(publisher!, 9)).data).toEqual([sent])
  const [{ image }] = (await there.getC2CHistory(user!, 9)).data as [ImMessage]
  // The receiver has no local file, so localPath is empty and the picture comes from its url.
  expect([image!.localPath, await (await load(image!.imageList[0]!.url)).text()]).toEqual(['', 'picture'])
})

test('a video travels with its cover, and can be had in parts', async () => {
  const im = await openApp(user!)
  const [videoPath, coverPath] = [await keep('0123456789', 'video/mp4'), await keep('cover', 'image/jpeg')]
  const { data: created } = await im.createMessage({ videoPath, coverPath })
  const { data: sent } = await im.send(created!, publisher!)
  expect(sent!.video).toMatchObject({ localPath: videoPath, coverPath, coverWidth: 300, coverHeight: 400, duration: 12 })
  const { url, coverUrl } = sent!.video!
  expect(await (await load(coverUrl)).text()).toBe('cover')
  // Both ends of a range count, so 2-4 gives three bytes. An end past the file is cut off, -3
  // means the last three, and 10- starts behind the last byte, number 9, hence 416.
  for (const [range, status, content] of [
    ['', 200, '0123456789'], ['bytes=0-', 206, '0123456789'], ['bytes=2-4', 206, '234'], ['bytes=8-99', 206, '89'], ['bytes=-3', 206, '789'], ['bytes=10-', 416, ''],
  ] as const) {
    const response = await load(url, range)
    expect([range, response.status, await response.text()]).toEqual([range, status, content])
  }
})

test('a file that is gone or no picture makes no message', async () => {
  const im = await openApp(user!)
  const imagePath = await keep('picture', 'image/png')
  const { data: created } = await im.createMessage({ imagePath })
  // The message made before can't be sent any more either, because sending needs the file.
  await browserFiles.remove(imagePath)
  expect((await im.createMessage({ imagePath })).data).toBeUndefined()
  expect((await im.send(created!, publisher!)).desc).toMatch(/^\d+\|文件不存在/)
  expect((await im.createMessage({ imagePath: await keep('words', 'text/plain') })).data).toBeUndefined()
})
