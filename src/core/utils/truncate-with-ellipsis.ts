/** Nearly every name: one code unit a character. */
const plain = /^[ -~一-鿿（）·]*$/
/** Takes a phone 70 ms to make, so only a text that needs it has it made. */
let characters: Intl.Segmenter | undefined

/** Cuts a long text, as a rule so short that a sentence can name it. It counts characters as people do: an emoji is one, also where it is joined from several. */
export function truncateWithEllipsis(text: string, most = 10) {
  if (text.length <= most) return text
  if (plain.test(text)) return `${text.slice(0, most)}...`
  characters ??= new Intl.Segmenter('zh')
  let count = 0
  for (const { index } of characters.segment(text)) if (count++ === most) return `${text.slice(0, index)}...`
  return text
}
