import { fromBase64, toBase64 } from './bytes'
import { disk } from './disk'

export type StoredValue = string | boolean | number

/** The phone's key-value store. Once open it reads at once, and every write is seen at once. */
export interface Store {
  open(): Promise<void>
  read(key: string): StoredValue | undefined
  /** What is stored now: another window of the app may have changed it. */
  latest(key: string): Promise<StoredValue | undefined>
  /** Answers whether the value will still be there after a restart. `secret` values are encrypted at rest. */
  write(key: string, value: StoredValue, secret: boolean): Promise<boolean>
  remove(key: string): Promise<boolean>
}

const SEALED = 'sealed:'
/** A browser whose database has broken may never answer. Secret values are then absent, and last for the run only. */
const PATIENCE = 4000
const silence = (ms: number) => new Promise<never>((_, reject) => setTimeout(reject, ms, new Error('no answer')))

/** Plain values as JSON in localStorage; secret ones encrypted with a key that the browser keeps and never shows. */
class BrowserStore implements Store {
  private readonly values = new Map<string, StoredValue>()
  private readonly turns = new Map<string, number>()
  /** Whether each key's last write has lasted. */
  private readonly kept = new Map<string, Promise<boolean>>()
  private key?: Promise<CryptoKey>

  async open() {
    await Promise.all(Object.keys(disk ?? {}).map(async key => {
      const value = await this.load(key)
      if (value !== undefined) this.values.set(key, value)
    }))
  }

  read(key: string) {
    return this.values.get(key)
  }

  async latest(key: string) {
    return await this.kept.get(key) === false ? this.values.get(key) : this.load(key)
  }

  write(key: string, value: StoredValue, secret: boolean) {
    this.values.set(key, value)
    const kept = this.keep(key, JSON.stringify(value), secret)
    this.kept.set(key, kept)
    return kept
  }

  async remove(key: string) {
    this.values.delete(key)
    this.kept.delete(key)
    this.turn(key)
    disk?.removeItem(key)
    return true
  }

  private async load(key: string): Promise<StoredValue | undefined> {
    const text = disk?.getItem(key)
    if (!text) return undefined
    try {
      const value: unknown = JSON.parse(text.startsWith(SEALED) ? await this.unseal(text.slice(SEALED.length)) : text)
      return ['string', 'boolean', 'number'].includes(typeof value) ? value as StoredValue : undefined
    } catch {
      return undefined                          // not ours, or sealed with a key that is gone
    }
  }

  private async keep(key: string, text: string, secret: boolean) {
    const turn = this.turn(key)
    const isNewest = () => this.turns.get(key) === turn
    if (!disk) return false
    try {
      const stored = secret ? SEALED + await this.seal(text) : text
      if (isNewest()) disk.setItem(key, stored)
      return true
    } catch {
      // Storage is full, or the page is not secure and so cannot encrypt: the value lasts for this run,
      // and an older one must not return after it.
      if (isNewest()) disk.removeItem(key)
      return false
    }
  }

  /** Encrypting takes a moment; a later write or removal of the same key must win. */
  private turn(key: string) {
    const turn = (this.turns.get(key) ?? 0) + 1
    this.turns.set(key, turn)
    return turn
  }

  private async seal(text: string) {
    const iv = crypto.getRandomValues(new Uint8Array(12))
    const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await this.sealingKey(), new TextEncoder().encode(text))
    return `${toBase64(iv)}.${toBase64(new Uint8Array(data))}`
  }

  private async unseal(text: string) {
    const [iv = '', data = ''] = text.split('.')
    const plain = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: fromBase64(iv) }, await this.sealingKey(), fromBase64(data))
    return new TextDecoder().decode(plain)
  }

  private sealingKey() {
    return this.key ??= Promise.race([keptKey(), silence(PATIENCE)])
  }
}

async function keptKey(): Promise<CryptoKey> {
  const open = indexedDB.open('keys', 1)
  open.onupgradeneeded = () => open.result.createObjectStore('keys')
  const db = await answer(open)
  const keys = () => db.transaction('keys', 'readwrite').objectStore('keys')
  const known: CryptoKey | undefined = await answer(keys().get('store'))
  if (known) return known
  const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
  await answer(keys().add(fresh, 'store')).catch(() => {})     // another window was faster: its key holds
  return answer(keys().get('store'))
}

const answer = <T>(request: IDBRequest<T>) => new Promise<T>((resolve, reject) => {
  request.onsuccess = () => resolve(request.result)
  request.onerror = () => reject(request.error!)
})

export const browserStore: Store = new BrowserStore()
