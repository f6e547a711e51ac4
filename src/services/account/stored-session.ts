import { StorageUtil } from '@/core/storage/storage-util'
import { sessionKeys } from './identity'

// What is stored of whoever is signed in. All windows of the app share it, and it belongs to the newest login, whichever window that was in.

type Values = Record<string, string>

const OWNER = 'xj_login'
const inTurn = <T>(work: () => Promise<T>) => StorageUtil.alone('session', work)

/** Answers whether they will outlast this run. */
async function store(values: Values) {
  const kept = await Promise.all(Object.entries(values).map(([key, value]) => StorageUtil.setString(key, value)))
  return !kept.includes(false)
}

/** Stores a new owner's values. Nothing is left of the owner before. */
async function replace(owner: string, values: Values) {
  await Promise.all(sessionKeys.filter(key => !(key in values)).map(key => StorageUtil.remove(key)))
  const isKept = await store(values)
  await StorageUtil.setString(OWNER, owner)
  return isKept
}

export const StoredSession = {
  get owner() {
    return StorageUtil.getString(OWNER) ?? ''
  },

  /** Another window has signed somebody in or out. */
  onNewOwner: (listener: () => void) => StorageUtil.onChange(OWNER, listener),

  begin: (owner: string, values: Values) => inTurn(() => replace(owner, values)),

  /** Does something in the name of a login, or throws when it is over. */
  as: <T>(owner: string, work: () => Promise<T>) => inTurn(async () => {
    if ((await StorageUtil.latestString(OWNER) ?? '') !== owner) throw new Error('somebody has signed in or out meanwhile')
    return work()
  }),

  end: (owner: string, next: string) => StoredSession.as(owner, () => replace(next, {})),
  keep: (owner: string, values: Values) => StoredSession.as(owner, () => store(values)),
}
