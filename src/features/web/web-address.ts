/** The address as a frame may load it: https, and http where the app itself came that way. Nothing for any other. */
export function webAddress(text: string): string | undefined {
  const base = text.startsWith('/') ? location.origin : undefined
  if (!URL.canParse(text, base)) return
  const { protocol, href } = new URL(text, base)
  return protocol === 'https:' || (protocol === 'http:' && location.protocol === 'http:') ? href : undefined
}
