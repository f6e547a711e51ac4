/*
 * Sends messages through the outbox while the connection, the cloud or the app itself gives way.
 * Each test starts with a signed-in person who is online, and a peer to write to. write queues one
 * message; arrived, reports and left then look at the peer's history, the back end's log and the
 * phone. They read app anew at each call, so they also work after restart has put in another
 * phone.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import { startServices } from '@/app/start/start-services'
import { locator } from '@/core/locator'
import { platform } from '@/platform'
import { MessageStatus, type Content } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { obstruct } from '@/testing/obstruct'
import { Phone } from '@/testing/phone'
import { startApp, stopServers } from '@/testing/start-app'
import { Outbox } from './outbox'

const PEER = 'mch_77'

let app: Awaited<ReturnType<typeof startApp>>
let me: string
beforeEach(async () => {
  app = await startApp()
  await app.signIn()
  me = `app_${app.person.id}`
  app.world.im.account(PEER)                           // somebody whom one can write to
  await locator.get(ZoChatService).ensureOnline()
})
afterAll(stopServers)

/**
 * The promise settles only when the cloud has taken or refused the message, so nobody may await it
 * while the line is cut. The report makes an arrival show up in reports.
 */
async function write(content: Content, to = PEER) {
  const { data } = await platform.im.createMessage(content)
  return locator.put(Outbox).send({ ...data!, userID: to }, '甲', { projectId: '1001', what: 'text' })
}
/** Without waiting for the cloud. */
async function writeAll(...texts: string[]) {
  for (const text of texts) void write({ text })
  await expect.poll(() => app.storage.keys('own_').length).toBeGreaterThanOrEqual(texts.length)
}
async function picture(name: string) {
  const { path } = await platform.files.keep(new Blob([name], { type: 'image/png' }), name)
  return { imagePath: path }
}
const arrived = () => app.world.im.account(PEER).history(me, 20).map(({ text, image }) => text ?? (image && '图')).reverse()
const reports = () => app.world.log.filter(line => line.includes('send-msg')).length
const left = () => [app.storage.keys('own_').length, app.phone.safe.size]

/** The app ends here and starts again on the same phone. */
async function restart() {
  // Only the stored settings and the safe go over to the new phone. The old line is cut first, so
  // that the old run sends nothing more.
  const { stored, safe, line } = app.phone
  line!.cut()
  locator.clear()
  const phone = app.phone = new Phone(app.phones).install()
  for (const [key, value] of stored) phone.stored.set(key, value)
  for (const [name, files] of safe) phone.safe.set(name, files)
  await startServices()
  void locator.get(ZoChatService).ensureOnline()
  return locator.put(Outbox)
}

test('what is written without a connection arrives in its order, once, and is reported', async () => {
  app.phone.line!.cut()
  await writeAll('甲', '乙', '丙', '丁')
  app.phone.line!.restore()
  await expect.poll(arrived).toEqual(['甲', '乙', '丙', '丁'])
  await expect.poll(() => [reports(), ...left()]).toEqual([4, 0, 0])
})

test('a restart in the middle loses, doubles and mixes up nothing, pictures included', async () => {
  await obstruct('/sandbox/im/files', { ms: 60_000 })
  void write(await picture('图'))
  await expect.poll(left).toEqual([1, 1])
  app.phone.line!.cut()
  await writeAll('甲', '乙')
  // writeAll waits for at least two keys, and the picture already has one, so it may return before
  // both texts are kept. The restart must find all three.
  await expect.poll(left).toEqual([3, 1])

  await restart()
  await expect.poll(() => arrived().toSorted()).toEqual(['图', '乙', '甲'].toSorted())
  // The picture may stand anywhere, since an earlier picture doesn't hold up words. Only the texts
  // have a fixed order.
  expect(arrived().filter(text => text !== '图')).toEqual(['甲', '乙'])
  await expect.poll(() => [reports(), ...left()]).toEqual([3, 0, 0])
})

test('nobody waits for an upload to say something, and pictures keep their order', async () => {
  await obstruct('/sandbox/im/files', { ms: 300 })
  const sent: string[] = []
  await Promise.all([
    write(await picture('一')).then(() => sent.push('一')),
    write(await picture('二')).then(() => sent.push('二')),
    write({ text: '看图' }).then(() => sent.push('看图')),
  ])
  // The text was written last but passes both uploads, while the second picture waits for the
  // first, being of the same type.
  expect(sent).toEqual(['看图', '一', '二'])
})

test('what the cloud refuses lets the others pass, and is there after a restart', async () => {
  const account = app.world.im.account(PEER)
  account.blocked.add(me)
  expect((await write({ text: '甲' })).code).not.toBe(0)
  account.blocked.clear()
  await write({ text: '乙' })
  const key = [...app.phone.stored.keys()].find(name => name.includes('unsent'))!
  app.phone.stored.set(`${key}0`, '5')                 // nothing that could be sent
  const outbox = await restart()
  await expect.poll(() => outbox.to(PEER).map(({ text, status }) => [text, status])).toEqual([['甲', MessageStatus.failed]])
  // proceed leaves out what has failed, so the message goes only when asked for, and then as the
  // newest, behind 乙.
  await outbox.resend(outbox.to(PEER)[0]!)
  expect(arrived()).toEqual(['乙', '甲'])
})

test('messages wait for their own account, and only 退出登录 takes them along', async () => {
  const auth = locator.get(AuthService)
  app.phone.line!.cut()
  await writeAll('甲')
  await auth.logout()                                  // the session has ended
  app.phone.line!.restore()
  await app.signIn(app.world.people[2])
  auth.loggedIn.emit()
  // Without this wait the empty lists would prove little, as the other account might not be online
  // yet.
  await expect.poll(() => app.phone.imUser).toBe(`app_${app.world.people[2]!.id}`)
  expect([arrived(), locator.put(Outbox).unsent]).toEqual([[], []])
  await app.signIn()
  auth.loggedIn.emit()
  await expect.poll(arrived).toEqual(['甲'])

  app.phone.line!.cut()
  void write(await picture('图'))
  await writeAll('乙')
  await auth.signOut()
  // Unlike logout, signOut takes the kept messages away, and the outbox then clears the safe of
  // files that belong to none.
  await expect.poll(left).toEqual([0, 0])
  app.phone.line!.restore()
  await app.signIn()
  auth.loggedIn.emit()
  await expect.poll(() => app.phone.imUser).toBe(me)
  expect(arrived()).toEqual(['甲'])
})
