import { locator } from '@/core/locator'
import { StorageUtil } from '@/core/storage/storage-util'
import { Stopped } from '@/core/stopped'
import { log } from '@/core/utils/log'
import { AuthService } from '../account/auth-service'

/** Something of one account that lies on the phone over restarts. All windows of the app share it. */
export interface Kept<T extends object> {
  read(): Promise<T | undefined>
  /** Changes it, one window after the other, and answers what is kept then. Nothing in its place removes it. */
  change(next: (now: T | undefined) => T | undefined): Promise<T | undefined>
}

/** What is `lasting` outlives a sign-out, and nothing goes on that the phone can't keep: it stays as it was. */
export async function kept<T extends object>(name: string, { lasting = false } = {}): Promise<Kept<T>> {
  const auth = locator.get(AuthService)
  if (!auth.userInfo && !await auth.fetchUserInfo()) throw new Error('nobody knows whose it is')
  const key = keyOf(name, lasting)

  const change: Kept<T>['change'] = next => StorageUtil.alone(key, async () => {
    const now = parse<T>(await StorageUtil.latestString(key))
    const then = next(now)
    if (then === now) return now
    if (!then) await StorageUtil.remove(key)
    else if (!await StorageUtil.setString(key, JSON.stringify(then)) && lasting) {
      await (now ? StorageUtil.setString(key, JSON.stringify(now)) : StorageUtil.remove(key))          // what has had its room still has it
      throw new Stopped('手机无法保存订单信息，请允许本应用使用存储空间')
    }
    return then
  })
  return { change, read: () => change(now => now) }
}

function keyOf(name: string, lasting: boolean) {
  const auth = locator.get(AuthService)
  return lasting ? auth.lastingKey(name) : auth.ownKey(name)
}

/** The names of all that is kept and begins so. */
export function keptKeys(start: string, { lasting = false } = {}) {
  return StorageUtil.keys(keyOf(start, lasting)).map(key => key.slice(keyOf('', lasting).length))
}

function parse<T>(text: string | null) {
  try {
    return text ? JSON.parse(text) as T : undefined
  } catch (error) {
    log('[Kept] unreadable:', error)
  }
}
