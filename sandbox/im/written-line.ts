import { pictureAt } from '../../src/platform/sandbox-phone/im-media'
import type { Content } from './im-cloud'

/** What a line says, and the quote that goes with it. */
export function read(line: string): { content: Content, quote?: object } {
  const [said = '', quoted] = line.split('↩')
  const [, width, height] = /^\/sandbox\/.+-(\d+)x(\d+)\.png$/.exec(said) ?? []
  return {
    content: width ? pictureAt(said, { width: Number(width), height: Number(height) }) : said,
    quote: quoted ? { type: 'text', content: quoted } : undefined,
  }
}
