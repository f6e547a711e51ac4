/**
 * Ids can be 64-bit integers, which plain numbers round. They are read as bigint and written as bare digits again.
 * Few texts hold any, so the exact reader and writer load with the first that does.
 */
export async function readJson(text: string): Promise<unknown> {
  if (!/\d{16}/.test(text)) return JSON.parse(text)
  const { isInteger, isSafeNumber, parse } = await import('lossless-json')
  return parse(text, null, digits => isInteger(digits) && !isSafeNumber(digits) ? BigInt(digits) : Number(digits))
}

export async function writeJson(value: unknown): Promise<string> {
  let exact = true
  const text = JSON.stringify(value ?? null, (_key, part: unknown) => {
    if (typeof part !== 'bigint') return part
    exact = false
    return null
  })
  if (exact) return text
  const { stringify } = await import('lossless-json')
  return stringify(value)!
}

/** How an id travels in a body: as a number when its text is a whole number, else as the text. */
export function idValue(id: string): string | number | bigint {
  if (!/^(0|-?[1-9]\d*)$/.test(id)) return id
  const number = Number(id)
  return Number.isSafeInteger(number) ? number : BigInt(id)
}
