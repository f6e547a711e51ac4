/** Cuts a long text. It counts characters as people do: an emoji is one. */
export function truncateWithEllipsis(text: string, most: number) {
  const characters = [...text]
  return characters.length > most ? `${characters.slice(0, most).join('')}...` : text
}
