/** Notes for developers: a bracketed tag first. Nothing secret, and nothing at all in the built app. */
export function log(text: string, ...details: unknown[]) {
  if (import.meta.env.DEV) console.debug(text, ...details)
}
