/*
 * Encrypts a JSON body with AES-GCM, then signs the result with HMAC-SHA-256, and answers the body
 * and the headers that belong together. Path, time and nonce go into both steps, so a change to
 * one of them breaks the decryption as well as the signature.
 */
import { fromBase64, toBase64Url } from '@/platform/files/bytes'
import { settings } from '@/settings'
import { writeJson } from './json'

const APP_KEY = 'mirune-app'
const KEY_ID = 'v1'

export interface ActivityEncryptResult {
  body: string
  headers: Record<string, string>
}

/** Seals the body of a request that must not travel as plain JSON. */
export const ActivityCrypto = {
  /** `path` is the request's own, without the base address. */
  async encrypt(body: unknown, path: string): Promise<ActivityEncryptResult> {
    // Must be new for each message: GCM loses its protection when a key meets the same IV twice.
    const iv = crypto.getRandomValues(new Uint8Array(12))
    const nonce = toBase64Url(crypto.getRandomValues(new Uint8Array(16)))
    const timestamp = String(Math.floor(Date.now() / 1000))
    // The order counts, since whoever opens the envelope has to build the same lines.
    const context = ['POST', path, APP_KEY, KEY_ID, timestamp, nonce]

    const key = await importKey(settings.activityEnvelopeKey, 'AES-GCM', 'encrypt')
    const sealed = new Uint8Array(await crypto.subtle.encrypt(
      { name: 'AES-GCM', iv, additionalData: lines('ACTIVITY-AES-V1', ...context) }, key, utf8(await writeJson(body)),
    ))
    // Web Crypto appends the tag of 16 bytes to the ciphertext: `{}` gives 18 bytes, 2 of data and
    // 16 of tag.
    const data = toBase64Url(sealed.subarray(0, -16))
    const tag = toBase64Url(sealed.subarray(-16))

    const signingKey = await importKey(settings.activitySigningKey, { name: 'HMAC', hash: 'SHA-256' }, 'sign')
    // Signs the base64url texts as they are sent, not the bytes behind them.
    const signed = lines('ACTIVITY-SIGN-V1', ...context, toBase64Url(iv), data, tag)
    const signature = new Uint8Array(await crypto.subtle.sign('HMAC', signingKey, signed))
    return {
      body: JSON.stringify({ version: '1', iv: toBase64Url(iv), data, tag }),
      headers: {
        'X-Activity-App-Key': APP_KEY,
        'X-Activity-Key-Id': KEY_ID,
        'X-Activity-Timestamp': timestamp,
        'X-Activity-Nonce': nonce,
        'X-Activity-Sign-Version': '1',
        'X-Activity-Signature': toBase64Url(signature),
      },
    }
  },
}

const utf8 = (text: string) => new TextEncoder().encode(text)
const lines = (...texts: string[]) => utf8(texts.join('\n'))
const importKey = (base64: string, algorithm: string | HmacImportParams, use: KeyUsage) =>
  crypto.subtle.importKey('raw', fromBase64(base64), algorithm, false, [use])
