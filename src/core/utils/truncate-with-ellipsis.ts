const characters = new Intl.Segmenter('zh')

/** Cuts a long text. It counts characters as people do: an emoji is one, also where it is joined from several. */
export function truncateWithEllipsis(text: string, most: number) {
  let count = 0
  for (const { index } of characters.segment(text)) if (count++ === most) return `${text.slice(0, index)}...`
  return text
}
