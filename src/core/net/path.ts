/**
 * A request path in which every inserted value stays one segment, whatever it holds:
 * path`/app/project/detail/${id}`
 */
export function path(texts: TemplateStringsArray, ...values: unknown[]): string {
  return String.raw({ raw: texts }, ...values.map(segment))
}

function segment(value: unknown): string {
  const text = String(value)
  // Encoded or not, browsers resolve these two as steps up the path.
  if (text === '' || text === '.' || text === '..') throw new TypeError(`"${text}" is no path segment`)
  return encodeURIComponent(text)
}
