import { answer, inTime, openDatabase } from './database'

/** Something encrypted. */
export interface Sealed {
  iv: Uint8Array<ArrayBuffer>
  data: BufferSource
}

const METHOD = 'AES-GCM'
let key: Promise<CryptoKey> | undefined
/** Without an answer from the database nothing can be read, or written for longer than the run. */
const sealingKey = () => key ??= inTime(keptKey())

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
