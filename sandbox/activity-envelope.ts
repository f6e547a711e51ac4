/*
 * Opens a sealed request in a fixed order: signature, age, then decryption. The path and the
 * header values go into both the signature and the additional data of AES-GCM, so a body sealed
 * for one path or moment can't be opened with another.
 */
import { createDecipheriv, createHmac, timingSafeEqual } from 'node:crypto'
import { Refusal } from './refusal'
import { sandboxSettings } from './settings'

/**
 * In seconds, and in both directions: a clock 301 seconds ahead is refused like one 301 behind.
 */
const MAX_AGE = 300

/** Checks the signature of a sealed request and gives its plain text. */
export function openActivityEnvelope(text: string, path: string, header: (name: string) => string): string {
  const { version, iv, data, tag } = JSON.parse(text)
  const [appKey, keyId, timestamp, nonce] = ['App-Key', 'Key-Id', 'Timestamp', 'Nonce'].map(name => header(`X-Activity-${name}`)) as [string, string, string, string]
  const context = ['POST', path, appKey, keyId, timestamp, nonce]

  const signed = createHmac('sha256', key('VITE_ACTIVITY_SIGNING_KEY')).update(['ACTIVITY-SIGN-V1', ...context, iv, data, tag].join('\n')).digest()
  const given = Buffer.from(header('X-Activity-Signature'), 'base64url')
  // timingSafeEqual throws for buffers of different length, so the lengths are compared first.
  if (version !== '1' || given.length !== signed.length || !timingSafeEqual(given, signed)) throw new Refusal(7101, 'wrong signature')
  if (Math.abs(Date.now() / 1000 - Number(timestamp)) > MAX_AGE) throw new Refusal(7102, 'too old')

  const cipher = createDecipheriv('aes-256-gcm', key('VITE_ACTIVITY_ENVELOPE_KEY'), Buffer.from(iv, 'base64url'))
  cipher.setAAD(Buffer.from(['ACTIVITY-AES-V1', ...context].join('\n')))
  cipher.setAuthTag(Buffer.from(tag, 'base64url'))
  return Buffer.concat([cipher.update(Buffer.from(data, 'base64url')), cipher.final()]).toString()
}

const key = (name: string) => Buffer.from(sandboxSettings[name]!, 'base64')
