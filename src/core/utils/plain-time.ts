const ISO = /^(\d{4}-\d\d-\d\d)(?:[ T](\d\d:\d\d(?::\d\d(?:\.\d+)?)?)(Z|[+-]\d\d:?\d\d)?)?$/

/** A back end's time as "2024-03-05 08:09:10": as it stands there, or in UTC if it has a zone. What is no time gives nothing. */
export function plainTime(text: string): string | undefined {
  const [, day, time = '00:00', zone = 'Z'] = ISO.exec(text) ?? []
  const date = new Date(`${day}T${time}${zone}`)
  return isNaN(date.getTime()) ? undefined : date.toISOString().slice(0, 19).replace('T', ' ')
}
