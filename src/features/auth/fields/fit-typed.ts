/**
 * What may stay of a field's text after typing or pasting at the caret, and where the caret then stands.
 * What does not fit is taken from the newcomer, not from what stood there.
 */
export function fitTyped(text: string, caret: number, longest: number, digitsOnly: boolean) {
  const clean = (part: string) => digitsOnly ? part.replace(/\D/g, '') : part
  const after = clean(text.slice(caret)).slice(0, longest)
  const before = clean(text.slice(0, caret)).slice(0, longest - after.length)
  return { text: before + after, caret: before.length }
}
