import type { Stop } from '../stop'
import { fromBase64, toBase64 } from './bytes'
import { disk, locks } from './disk'
import { NoKeyError, seal, unseal } from './seal'

export type StoredValue = string | boolean | number

/** The phone's key-value store. Once open it reads at once, and every write is seen at once. */
export interface Store {
  open(): Promise<void>
  read(key: string): StoredValue | undefined
  /** The keys of all values, also of those that another window has written. */
  keys(): string[]
  /** What is stored now: another window of the app may have changed it. Throws while it is there and can't be opened. */
  latest(key: string): Promise<StoredValue | undefined>
  /** Answers whether the value will still be there after a restart. `secret` values are encrypted at rest. */
  write(key: string, value: StoredValue, secret: boolean): Promise<boolean>
  remove(key: string): Promise<boolean>
  /** Another window of the app has changed the value. */
  onChange(key: string, listener: () => void): Stop
  /** Starts the work when no other work of that name is under way, in any window of the app. */
  alone<T>(name: string, work: () => Promise<T>): Promise<T>
}

const SEALED = 'sealed:'
/** On a busy phone the database can need a while to open. Without it, people would be signed out. */
const START = 20_000
/** A window can hear that a lock is free before it hears what was written under it. */
const SETTLING = 30

/** Plain values as JSON in localStorage; secret ones encrypted with a key that the browser keeps and never shows. */
class BrowserStore implements Store {
  private readonly values = new Map<string, StoredValue>()
  private readonly turns = new Map<string, number>()
  /** Whether each key's last write has lasted. */
  private readonly kept = new Map<string, Promise<boolean>>()

  async open() {
    addEventListener('storage', ({ key, newValue }) => {
      if (key && newValue === null) this.values.delete(key)        // another window has removed it, as a draft that was sent there
    })
    await Promise.all(Object.keys(disk ?? {}).map(async key => {
      const value = await this.load(key, START).catch(() => undefined)
      if (value !== undefined) this.values.set(key, value)
    }))
  }

  read(key: string) {
    return this.values.get(key)
  }

  keys() {
    return [...new Set([...this.values.keys(), ...Object.keys(disk ?? {})])]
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

  onChange(key: string, listener: () => void) {
    const hear = (event: StorageEvent) => {
      if (event.key === key) listener()
    }
    addEventListener('storage', hear)
    return () => removeEventListener('storage', hear)
  }

  async alone<T>(name: string, work: () => Promise<T>): Promise<T> {
    if (!locks) return work()
    return new Promise<T>((resolve, reject) => {
      locks!.request(name, async () => {
        await work().then(resolve, reject)
        await new Promise(settled => setTimeout(settled, SETTLING))
      }).catch(reject)
    })
  }

  private async load(key: string, patience?: number): Promise<StoredValue | undefined> {
    const text = disk?.getItem(key)
    if (!text) return undefined
    try {
      const value: unknown = JSON.parse(text.startsWith(SEALED) ? await unsealText(text.slice(SEALED.length), patience) : text)
      return ['string', 'boolean', 'number'].includes(typeof value) ? value as StoredValue : undefined
    } catch (error) {
      if (error instanceof NoKeyError) throw error
      return undefined                          // not ours, or sealed with a key that is gone
    }
  }

  private async keep(key: string, text: string, secret: boolean) {
    const turn = this.turn(key)
    const isNewest = () => this.turns.get(key) === turn
    if (!disk) return false
    try {
      const stored = secret ? SEALED + await sealText(text) : text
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
}

async function sealText(text: string) {
  const { iv, data } = await seal(new TextEncoder().encode(text))
  return `${toBase64(iv)}.${toBase64(new Uint8Array(data))}`
}

async function unsealText(text: string, patience?: number) {
  const [iv = '', data = ''] = text.split('.')
  return new TextDecoder().decode(await unseal({ iv: fromBase64(iv), data: fromBase64(data) }, patience))
}

export const browserStore: Store = new BrowserStore()
