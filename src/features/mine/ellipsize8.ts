/** Names are shown with eight characters at most. */
export function ellipsize8(text: string) {
  const characters = [...text]
  return characters.length > 8 ? `${characters.slice(0, 8).join('')}...` : text
}
