import { fromBase64, toBase64 } from './bytes'

export type StoredValue = string | boolean | number

/** The phone's key-value store. Once open it reads at once, and every write is seen at once. */
export interface Store {
  open(): Promise<void>
  read(key: string): StoredValue | undefined
  /** Answers whether the value will still be there after a restart. `secret` values are encrypted at rest. */
  write(key: string, value: StoredValue, secret: boolean): Promise<boolean>
  remove(key: string): Promise<boolean>
}

const SEALED = 'sealed:'

/** Plain values as JSON in localStorage; secret ones encrypted with a key that the browser keeps and never shows. */
class BrowserStore implements Store {
  private readonly values = new Map<string, StoredValue>()
  private readonly writes = new Map<string, number>()
  private key?: Promise<CryptoKey>

  async open() {
    await Promise.all(Object.keys(localStorage).map(async key => {
      const text = localStorage.getItem(key)!
      try {
        const value: unknown = JSON.parse(text.startsWith(SEALED) ? await this.unseal(text.slice(SEALED.length)) : text)
        if (['string', 'boolean', 'number'].includes(typeof value)) this.values.set(key, value as StoredValue)
      } catch {
        // Not ours, or sealed with a key that is gone.
      }
    }))
  }

  read(key: string) {
    return this.values.get(key)
  }

  async write(key: string, value: StoredValue, secret: boolean) {
    this.values.set(key, value)
    const turn = this.turn(key)
    try {
      const text = JSON.stringify(value)
      const stored = secret ? SEALED + await this.seal(text) : text
      if (this.writes.get(key) === turn) localStorage.setItem(key, stored)
      return true
    } catch {
      // Storage is full or forbidden, or the page is not secure and so cannot encrypt: the value lasts for this run,
      // and an older one must not return after it.
      if (this.writes.get(key) === turn) localStorage.removeItem(key)
      return false
    }
  }

  async remove(key: string) {
    this.values.delete(key)
    this.turn(key)
    localStorage.removeItem(key)
    return true
  }

  /** Encrypting takes a moment; a later write or removal of the same key must win. */
  private turn(key: string) {
    const turn = (this.writes.get(key) ?? 0) + 1
    this.writes.set(key, turn)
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
    return this.key ??= keptKey()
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
