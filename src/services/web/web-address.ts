/** The whole address of a web page; nothing for any other. */
export function webAddress(text: string): string | undefined {
  const base = text.startsWith('/') ? location.origin : undefined
  if (!URL.canParse(text, base)) return
  const { protocol, href } = new URL(text, base)
  return protocol === 'https:' || protocol === 'http:' ? href : undefined
}

/** A browser frames no unencrypted page in an app that came encrypted. */
export const isFrameable = (address: string) => address.startsWith('https:') || location.protocol === 'http:'
