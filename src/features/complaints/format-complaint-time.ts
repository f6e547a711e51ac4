const EPOCH = /^\d+$/
/** From here on, an epoch time counts milliseconds. */
const MILLISECONDS = 10_000_000_000
const ISO = /^(\d{4}-\d\d-\d\d)(?:[ T](\d\d:\d\d(?::\d\d(?:\.\d+)?)?)(Z|[+-]\d\d:\d\d)?)?$/

/**
 * A time as "2024-03-05 08:09:10", whatever the back end writes. Epoch times are shown as on the phone's clock, those with a zone in UTC,
 * and the others as they stand. What is no time stays as it is.
 */
export function formatComplaintTime(text: string): string {
  const isEpoch = EPOCH.test(text)
  const [, day, time = '00:00', zone = 'Z'] = ISO.exec(text) ?? []
  const date = new Date(isEpoch ? Number(text) * (Number(text) < MILLISECONDS ? 1000 : 1) : `${day}T${time}${zone}`)
  return isNaN(date.getTime()) ? text : date.toLocaleString('sv', { timeZone: isEpoch ? undefined : 'UTC' })
}
