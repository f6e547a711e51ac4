import { answer, inTime, openDatabase, PATIENCE } from './database'

/** Something encrypted. */
export interface Sealed {
  iv: Uint8Array<ArrayBuffer>
  data: BufferSource
}

const METHOD = 'AES-GCM'
let key: Promise<CryptoKey> | undefined

/** The browser doesn't give the key now; who uses it a moment later asks again. What is sealed is still there. */
export class NoKeyError extends Error {}

const sealingKey = (patience = PATIENCE) => key ??= inTime(keptKey(patience), patience).catch((cause: unknown) => {
  setTimeout(() => { key = undefined }, PATIENCE)              // what belongs together, as all that a login stores, waits once
  throw new NoKeyError('no key', { cause })
})

/** Encrypts with a key that the browser keeps and never shows. Throws where the page is not secure and so cannot encrypt. */
export async function seal(content: BufferSource) {
  const iv = crypto.getRandomValues(new Uint8Array(12))
  return { iv, data: await crypto.subtle.encrypt({ name: METHOD, iv }, await sealingKey(), content) }
}

export async function unseal({ iv, data }: Sealed, patience?: number): Promise<ArrayBuffer> {
  return crypto.subtle.decrypt({ name: METHOD, iv }, await sealingKey(patience), data)
}

async function keptKey(patience: number): Promise<CryptoKey> {
  const db = await openDatabase('keys', patience)
  const keys = () => db.transaction('keys', 'readwrite').objectStore('keys')
  const known: CryptoKey | undefined = await answer(keys().get('store'))
  if (known) return known
  const fresh = await crypto.subtle.generateKey({ name: METHOD, length: 256 }, false, ['encrypt', 'decrypt'])
  await answer(keys().add(fresh, 'store')).catch(() => {})     // another window was faster: its key holds
  return answer(keys().get('store'))
}
