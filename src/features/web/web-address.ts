/** The address as a frame may load it: https, and http only from the app's own origin. Nothing for any other. */
export function webAddress(text: string): string | undefined {
  const { origin } = location
  const base = text.startsWith('/') ? origin : undefined
  if (!URL.canParse(text, base)) return
  const { protocol, href, origin: from } = new URL(text, base)
  return protocol === 'https:' || (protocol === 'http:' && from === origin) ? href : undefined
}
