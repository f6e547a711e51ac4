import { platform } from '@/platform'
import type { StoredValue } from '@/platform/files/store'

/** Tokens, and profiles that hold an IM signature. */
const SECRET = new Set([
  'xj_access_token', 'xj_refresh_token', 'xj_merchant_access_token', 'xj_merchant_refresh_token',
  'xj_recent_accounts', 'xj_user_info', 'xj_merchant_user_info',
])

/** The start of all keys under which one person's data lie. Their values are encrypted, like the tokens. */
export const OWN = 'own_'

let opened = false
let writable = true
let prefix = ''

/** The app's stored settings. Reads answer null while the store is not open, and for a value of another kind; a write is seen by the next read. */
export const StorageUtil = {
  async init() {
    await platform.store.open()
    opened = writable = true
  },

  /** Until the next start, nothing more is written. */
  freeze() {
    writable = false
  },

  setPrefix(packageName: string) {
    prefix = `${packageName}_`
  },

  /** Reads past the copy in memory: another window of the app may have written meanwhile. Throws while the value is there and can't be opened. */
  async latestString(key: string) {
    const value = await platform.store.latest(prefix + key)
    return typeof value === 'string' ? value : null
  },

  /** All keys that begin with `start`. */
  keys(start: string) {
    return opened ? platform.store.keys().filter(key => key.startsWith(prefix + start)).map(key => key.slice(prefix.length)) : []
  },

  getString: (key: string) => read(key, 'string'),
  getBool: (key: string) => read(key, 'boolean'),
  getInt: (key: string) => read(key, 'number'),

  setString: (key: string, value: string) => write(key, value),
  setBool: (key: string, value: boolean) => write(key, value),
  setInt: (key: string, value: number) => write(key, value),

  async remove(key: string) {
    return opened && await platform.store.remove(prefix + key)
  },

  onChange: (key: string, listener: () => void) => platform.store.onChange(prefix + key, listener),
  alone: <T>(name: string, work: () => Promise<T>) => platform.store.alone(name, work),
}

interface Kinds { string: string, boolean: boolean, number: number }

function read<K extends keyof Kinds>(key: string, kind: K): Kinds[K] | null {
  const value = opened ? platform.store.read(prefix + key) : undefined
  return typeof value === kind ? value as Kinds[K] : null
}

async function write(key: string, value: StoredValue) {
  return opened && writable && await platform.store.write(prefix + key, value, SECRET.has(key) || key.startsWith(OWN))
}
