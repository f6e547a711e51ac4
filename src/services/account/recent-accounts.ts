import { isObject } from '@/core/net/json-object'
import { StorageUtil } from '@/core/storage/storage-util'

/** An account that has been used on this phone. With tokens it can be switched to without logging in. */
export interface RecentAccount {
  phone: string
  nickname: string
  avatar: string
  accessToken: string | null
  refreshToken: string | null
}

type Tokens = Pick<RecentAccount, 'accessToken' | 'refreshToken'>

const KEY = 'xj_recent_accounts'
const MOST = 2
const ended: Tokens = { accessToken: null, refreshToken: null }

export const RecentAccounts = {
  /** The newest first. */
  list: () => read(StorageUtil.getString(KEY)),

  put: (account: RecentAccount) => change(accounts => [account, ...accounts.filter(({ phone }) => phone !== account.phone)].slice(0, MOST)),

  remove: (phone: string) => change(accounts => accounts.filter(account => account.phone !== phone)),

  /** The session that had this refresh token goes on with other tokens, or has ended. */
  renew: (refreshToken: string | null, tokens: Tokens = ended) =>
    change(accounts => accounts.map(account => account.refreshToken === refreshToken ? { ...account, ...tokens } : account)),

  /** By the phone too, because another window may have renewed the tokens. */
  signOut: (refreshToken: string | null, phone?: string) =>
    change(accounts => accounts.map(account => account.refreshToken === refreshToken || account.phone === phone ? { ...account, ...ended } : account)),
}

/**
 * Changes the stored accounts, one window at a time, because others change them too.
 * Those that can't be opened go: they hold up no login, and no token outlives a logout.
 */
const change = (act: (accounts: RecentAccount[]) => RecentAccount[]) => StorageUtil.alone('accounts', async () => {
  await StorageUtil.setString(KEY, JSON.stringify(act(read(await StorageUtil.latestString(KEY).catch(() => null)))))
})

function read(text: string | null): RecentAccount[] {
  try {
    const list: unknown = JSON.parse(text || '[]')
    return Array.isArray(list) ? list.filter(isObject) as unknown as RecentAccount[] : []
  } catch {
    return []
  }
}
