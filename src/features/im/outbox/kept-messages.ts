import { locator } from '@/core/locator'
import { StorageUtil, OWN } from '@/core/storage/storage-util'
import { platform } from '@/platform'
import type { ImMessage } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import type { Report } from './report'

/** An own message that the cloud has not taken: it waits, or was refused. */
export interface Unsent {
  readonly message: ImMessage
  /** What its chat is called, which the cloud may not know yet. */
  readonly showName: string
  /** What the back end is told once the message has arrived. */
  readonly report?: Report
  /** The key under which the message is kept on the phone. */
  readonly key: string
}

/** Keys end in the run of the app that looks after the message, and its id. */
const startOf = (account: string, run = '') => locator.get(AuthService).ownKey(`unsent_${account}_${run && `${run}_`}`)

/** The files of this phone that a message is made of. */
export const pathsOf = ({ image, video }: ImMessage) => [image?.localPath, video?.localPath, video?.coverPath].flatMap(path => path || [])

/** Unsent messages as they lie on the phone: the words among the stored settings, pictures and videos in the safe, all of them encrypted. */
export const keptMessages = {
  keyOf: ({ sender, msgID }: ImMessage) => startOf(sender, platform.app.run) + msgID,

  /** Keeps a message. Answers whether it will still be there after a restart. */
  keep: (unsent: Unsent) => StorageUtil.setString(unsent.key, JSON.stringify(unsent)),

  /** Keeps a message's files. The message goes first, or `tidyUp` would remove them. */
  async keepFiles({ message }: Unsent) {
    const files = await Promise.all(pathsOf(message).map(path => platform.files.read(path)))
    if (files.length && files.every(file => file !== undefined)) await platform.safe.put(message.msgID, files)
  },

  async letGo({ key, message }: Unsent) {
    await StorageUtil.remove(key)
    if (pathsOf(message).length) await platform.safe.remove(message.msgID)
  },

  has: ({ key }: Unsent) => StorageUtil.keys(key).length > 0,

  /** Other runs of the app that have messages of the account. */
  otherRuns(account: string) {
    const start = startOf(account)
    return new Set(StorageUtil.keys(start).map(key => key.slice(start.length).split('_')[0]!).filter(run => run !== platform.app.run))
  },

  /** Makes what that run has left this one's, with its files under new paths. */
  async takeOver(account: string, run: string): Promise<Unsent[]> {
    const all = await Promise.all(StorageUtil.keys(startOf(account, run)).map(async key => {
      const text = await StorageUtil.latestString(key).catch(() => null)
      const unsent = text && await withFiles(text).catch(() => undefined)
      if (!unsent) return []                           // it can't be opened, or is nothing that this version knows
      const own = { ...unsent, key: keptMessages.keyOf(unsent.message) }
      if (await keptMessages.keep(own)) await StorageUtil.remove(key)
      return own
    }))
    return all.flat()
  },

  /** Files whose message is gone: somebody has signed out, or the app ended between the two. */
  async tidyUp() {
    const kept = StorageUtil.keys(OWN)
    const orphans = (await platform.safe.names()).filter(msgID => !kept.some(key => key.endsWith(msgID)))
    await Promise.all(orphans.map(msgID => platform.safe.remove(msgID)))
  },
}

/** A kept message with its files. If they are missing, the cloud's client refuses it, and it stands in its chat as not sent. */
async function withFiles(text: string): Promise<Unsent> {
  const { message } = JSON.parse(text) as Unsent
  const paths = pathsOf(message)
  const files = paths.length ? await platform.safe.get(message.msgID) ?? [] : []
  for (const [index, file] of files.entries()) {
    const { path } = await platform.files.keep(file, message.msgID)
    text = text.replaceAll(paths[index]!, path)
  }
  return JSON.parse(text) as Unsent
}
