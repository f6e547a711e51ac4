import { answer, openDatabase } from './database'

/** Something encrypted. */
export interface Sealed {
  iv: Uint8Array<ArrayBuffer>
  data: BufferSource
}

const METHOD = 'AES-GCM'
/** A browser whose database has broken may never answer. Nothing can then be read, or written for longer than the run. */
const PATIENCE = 4000
const silence = (ms: number) => new Promise<never>((_, reject) => setTimeout(reject, ms, new Error('no answer')))
let key: Promise<CryptoKey> | undefined
const sealingKey = () => key ??= Promise.race([keptKey(), silence(PATIENCE)])

/** Encrypts with a key that the browser keeps and never shows. Throws where the page is not secure and so cannot encrypt. */
export async function seal(content: BufferSource) {
  const iv = crypto.getRandomValues(new Uint8Array(12))
  return { iv, data: await crypto.subtle.encrypt({ name: METHOD, iv }, await sealingKey(), content) }
}

export async function unseal({ iv, data }: Sealed): Promise<ArrayBuffer> {
  return crypto.subtle.decrypt({ name: METHOD, iv }, await sealingKey(), data)
}

async function keptKey(): Promise<CryptoKey> {
  const db = await openDatabase('keys')
  const keys = () => db.transaction('keys', 'readwrite').objectStore('keys')
  const known: CryptoKey | undefined = await answer(keys().get('store'))
  if (known) return known
  const fresh = await crypto.subtle.generateKey({ name: METHOD, length: 256 }, false, ['encrypt', 'decrypt'])
  await answer(keys().add(fresh, 'store')).catch(() => {})     // another window was faster: its key holds
  return answer(keys().get('store'))
}
