/**
 * A request path in which every inserted value stays one segment, or that throws:
 * path`/app/project/detail/${id}`
 */
export function path(texts: TemplateStringsArray, ...values: unknown[]): string {
  return String.raw({ raw: texts }, ...values.map(segment))
}

function segment(value: unknown): string {
  const text = String(value)
  // Encoding is no help: browsers resolve "." and "..", and many servers decode slashes before they look at the path.
  if (/^\.{0,2}$|[/\\]/.test(text)) throw new TypeError(`"${text}" is no path segment`)
  return encodeURIComponent(text)
}
