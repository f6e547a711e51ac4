/*
 * Lays out an advice as one tall SVG: a cover on top, then title, lead and numbered cards. SVG
 * doesn't wrap text, so lines are broken here by estimated width. A running y moves down with
 * everything written, and the height of the picture is known only at the end.
 */
import type { Advice } from './advice'
import { cover } from './covers'
import { paletteOf, seedOf } from './palettes'

const WIDTH = 750
const MARGIN = 40
const PADDING = 36
const HEAD = 420
const FONT = `font-family="'PingFang SC','Noto Sans SC','Noto Sans CJK SC',sans-serif"`
/** These may hang over the edge, but never begin a line. */
const CLOSING = '，。、；：！？）」'

/** Lines that are no wider than so many Chinese characters. */
function wrap(text: string, width: number) {
  const lines = ['']
  let used = 0
  for (const character of text) {
    // Characters below code 256 count as 0.6 of a Chinese one. At width 2, "ab" uses 1.2, so a
    // Chinese character after it begins a new line.
    const room = character.charCodeAt(0) < 256 ? 0.6 : 1
    if (used + room > width && !CLOSING.includes(character)) {
      lines.push('')
      used = 0
    }
    lines[lines.length - 1] += character
    used += room
  }
  return lines
}

/**
 * Makes < into &#60; and & into &#38;, so that text cannot break the markup.
 */
const escaped = (text: string) => text.replace(/[<&]/g, character => `&#${character.charCodeAt(0)};`)

/** One long picture to read: a still life, a title and cards of text. */
export function longPicture({ title, lead, motif, sections }: Advice) {
  // The cover gets the same string, so its palette matches the cards, and it reads the motif up to
  // the first hyphen.
  const head = `${motif}-${title}`
  const palette = paletteOf(seedOf(head))
  const parts: string[] = []
  let y = HEAD + 76
  const write = (text: string, { size, x = MARGIN, fill, weight = 400 }: { size: number, x?: number, fill: string, weight?: number }) => {
    // The right margin equals x. The title at size 52 gets 12 characters a line, card text at 28
    // and x 76 gets 21.
    for (const line of wrap(text, Math.floor((WIDTH - 2 * x) / size))) {
      parts.push(`<text x="${x}" y="${y}" font-size="${size}" font-weight="${weight}" fill="${fill}">${escaped(line)}</text>`)
      y += Math.round(size * 1.6)
    }
  }

  write(title, { size: 52, fill: palette.deep, weight: 700 })
  write(lead, { size: 28, fill: '#5f6670' })
  for (const [index, [heading, text]] of sections.entries()) {
    y += 8
    // Keeps a place for the card's background, as push returns the new length. The background must
    // come before its text, or it would cover it, but its height is known only once the text is
    // written.
    const [top, place] = [y, parts.push('') - 1]
    y += 62
    const middle = MARGIN + PADDING + 20
    parts.push(`<circle cx="${middle}" cy="${y - 11}" r="20" fill="${palette.mid}"/>
<text x="${middle}" y="${y - 2}" font-size="24" font-weight="700" text-anchor="middle" fill="#fff">${index + 1}</text>
<text x="${middle + 36}" y="${y}" font-size="32" font-weight="700" fill="#222">${escaped(heading)}</text>`)
    y += 54
    write(text, { size: 28, x: MARGIN + PADDING, fill: '#4a4f57' })
    parts[place] = `<rect x="${MARGIN}" y="${top}" width="${WIDTH - 2 * MARGIN}" height="${y - top}" rx="24" fill="#fff"/>`
    y += 16
  }
  // Read after the last card, so the picture grows with the text.
  const height = y + 40
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${height}" viewBox="0 0 ${WIDTH} ${height}" ${FONT}>
<path d="M0 0h${WIDTH}v${height}H0z" fill="${palette.pale}"/>
${cover(head, WIDTH, HEAD)}
${parts.join('\n')}</svg>`
}
