import { log } from '../utils/log'

const INTEGER = /^\s*[-+]?\d+\s*$/

/** A reply's object, read key by key. An absent key and a null both give null; whether another kind is an error, each reader says. */
export class JsonObject {
  private readonly values: Record<string, unknown>

  /** With `forgiving`, what strict readers would refuse counts as absent, here and in the objects within. */
  constructor(json: unknown, private readonly forgiving = false) {
    if (!isObject(json)) throw new TypeError('the reply is no object')
    this.values = json
  }

  get(key: string): unknown {
    return this.values[key] ?? null
  }

  // Strict: a value of another kind fails the whole reading.
  text = (key: string) => this.strict(key, 'text', value => typeof value === 'string')
  bool = (key: string) => this.strict(key, 'truth value', value => typeof value === 'boolean')
  number = (key: string) => this.strict(key, 'number', value => typeof value === 'number')
  int = (key: string) => this.strict(key, 'integer', (value): value is number => Number.isInteger(value))
  list = (key: string): unknown[] | null => this.strict(key, 'list', Array.isArray)
  object = <T>(key: string, read: (from: JsonObject) => T) => {
    const value = this.strict(key, 'object', isObject)
    return value && read(new JsonObject(value, this.forgiving))
  }

  // Lenient.
  asInt = (key: string) => asInt(this.get(key))
  /** A number too, of which a fraction is cut off. */
  asWhole = (key: string) => {
    const value = this.get(key)
    return asInt(typeof value === 'number' ? Math.trunc(value) : value)
  }
  asNumber = (key: string) => {
    const text = this.asText(key)?.trim()
    return text && Number.isFinite(Number(text)) ? Number(text) : null
  }
  /** True, "true" and every number but 0. */
  asTruth = (key: string) => {
    const value = this.get(key)
    return typeof value === 'number' ? value !== 0 : String(value).toLowerCase() === 'true'
  }
  asText = (key: string) => {
    const value = this.get(key)
    return value === null ? null : textOf(value)
  }
  asId = (key: string) => asId(this.get(key))

  private strict<T>(key: string, kind: string, fits: (value: unknown) => value is T): T | null {
    const value = this.get(key)
    if (value === null || fits(value)) return value
    if (this.forgiving) return null
    throw new TypeError(`${key} is no ${kind}`)
  }
}

export const isObject = (value: unknown): value is Record<string, unknown> =>
  value !== null && typeof value === 'object' && !Array.isArray(value)

/** A list's entries; anything else has none. One that `read` cannot make out is left out, and takes none of the others with it. */
export function readEntries<T>(list: unknown, read: (entry: unknown) => T): T[] {
  return !Array.isArray(list) ? [] : list.flatMap((entry: unknown) => {
    try {
      return [read(entry)]
    } catch (error) {
      log('[API] an entry was left out:', error)
      return []
    }
  })
}

/** The entries of a list's page, and how many came: one whose entries can't be read is no empty one. What is no list at all counts as such an entry. */
export function readPage<T>(list: unknown, read: (entry: unknown) => T) {
  const items = readEntries(list, read)
  const came = Array.isArray(list) ? list.length : Number(Boolean(list))
  return { items, came, isUnreadable: came > 0 && !items.length }
}

/** A whole list at once. Throws when the answer is none, or when none of its entries can be read. */
export function readList<T>(answer: unknown, read: (entry: unknown) => T): T[] {
  const { items, isUnreadable } = readPage(answer, read)
  if (!Array.isArray(answer) || isUnreadable) throw new TypeError('the answer is no list that can be read')
  return items
}

/** An integer, also as text; anything else gives null. */
export function asInt(value: unknown): number | null {
  const number = typeof value === 'string' && INTEGER.test(value) ? Number(value) : value
  return Number.isSafeInteger(number) ? number as number : null
}

/** An integer of any size, as its digits; anything else gives null. */
export function asId(value: unknown): string | null {
  const text = textOf(value)
  return INTEGER.test(text) ? String(BigInt(text)) : null
}

/** The text form of any JSON value: an id's digits, an object's JSON. */
export const textOf = (value: unknown): string =>
  typeof value === 'object' ? JSON.stringify(value, (_key, part) => typeof part === 'bigint' ? String(part) : part) : String(value)
