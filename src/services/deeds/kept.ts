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

export interface KeptRules {
  /** Outlives a sign-out, and nothing goes on that the phone can't keep: it stays as it was. */
  lasting?: boolean
  /** Holds nobody up while the phone can't open it. It stays as it is then, and what comes meanwhile isn't kept. */
  lenient?: boolean
}

export async function kept<T extends object>(name: string, { lasting = false, lenient = false }: KeptRules = {}): Promise<Kept<T>> {
  const auth = locator.get(AuthService)
  if (lasting && !auth.userInfo) await auth.fetchUserInfo()           // or nobody knows whose it is
  const key = keyOf(name, lasting)

  const change: Kept<T>['change'] = next => StorageUtil.alone(key, async () => {
    let text
    try {
      text = await StorageUtil.latestString(key)
    } catch (error) {
      log('[Kept] can\'t be opened:', error)
      if (lenient) return next(undefined)
      throw new Stopped('手机暂时无法读取之前的记录，请稍后再试')
    }
    const now = parse<T>(text)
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

/** What comes before the profile lies under the login, and is still found there afterwards. */
function keyOf(name: string, lasting: boolean) {
  const auth = locator.get(AuthService)
  if (lasting) return auth.lastingKey(name)
  const early = auth.loginKey(name)
  return !auth.userInfo || StorageUtil.keys(early).includes(early) ? early : auth.ownKey(name)
}

/** The names of all that is lasting and begins so. */
export function lastingNames(start: string) {
  const { lastingKey } = locator.get(AuthService)
  return StorageUtil.keys(lastingKey(start)).map(key => key.slice(lastingKey('').length))
}

function parse<T>(text: string | null) {
  try {
    return text ? JSON.parse(text) as T : undefined
  } catch (error) {
    log('[Kept] unreadable:', error)
  }
}
