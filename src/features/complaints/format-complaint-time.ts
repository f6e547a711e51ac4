import { plainTime } from '@/core/utils/plain-time'

const EPOCH = /^\d+$/
/** From here on, an epoch time counts milliseconds. */
const MILLISECONDS = 10_000_000_000

/**
 * A time as "2024-03-05 08:09:10", whatever the back end writes. Epoch times are shown as on the phone's clock.
 * What is no time stays as it is.
 */
export function formatComplaintTime(text: string): string {
  if (!EPOCH.test(text)) return plainTime(text) ?? text
  const date = new Date(Number(text) * (Number(text) < MILLISECONDS ? 1000 : 1))
  return isNaN(date.getTime()) ? text : date.toLocaleString('sv')
}
