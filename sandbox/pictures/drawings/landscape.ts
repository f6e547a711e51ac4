/*
 * Draws a sky, a sun and three rows of hills as SVG text. Every choice comes from the MD5 digest
 * of the name, so a name gives the same landscape each time.
 */
import { createHash } from 'node:crypto'

const palettes = [
  { sky: ['#8fd3f4', '#e8f8ff'], sun: '#fff6c9', hills: ['#9ad0b5', '#5fae8b', '#2f7f63'] },
  { sky: ['#fda58a', '#ffe3bd'], sun: '#fffbe8', hills: ['#d98a84', '#a05c74', '#5b3a5c'] },
  { sky: ['#b9a7ee', '#fbdfe9'], sun: '#ffffff', hills: ['#a79bd4', '#746db0', '#444a85'] },
  { sky: ['#ffd27d', '#fff3d1'], sun: '#ffffff', hills: ['#c9cf7a', '#85ab56', '#4a7c43'] },
  { sky: ['#5fb7c9', '#d6f3ee'], sun: '#ffe9a8', hills: ['#7cc3bd', '#3d94a0', '#1f5f78'] },
]

/** Hills under the sun, different for each name. */
export function landscape(name: string, width: number, height: number) {
  const seed = createHash('md5').update(name).digest()
  const { sky, sun, hills } = palettes[seed[0]! % palettes.length]!
  // A digest byte as a share from 0 to 1. Byte 0 picks the palette, 1 and 2 place the sun, 4 to 6
  // set the width of the waves and 8 to 10 their start.
  const part = (index: number) => seed[index]! / 255
  const size = Math.min(width, height)
  const ridge = (index: number) => {
    const step = size * (0.5 + part(index + 4) * 0.4)
    const y = height * (0.55 + index * 0.14)
    // A ridge may start two steps left of the edge, so it needs two steps more than the width: the
    // first curve and the extra one here. At 750 by 500 with a step of 250, five steps from -500
    // end exactly at 750.
    const waves = `t${step} 0`.repeat(Math.ceil(width / step) + 1)
    return `<path fill="${hills[index]}" d="M${-step * 2 * part(index + 8)} ${y}q${step / 2} ${-size * 0.14} ${step} 0${waves}V${height}H0z"/>`
  }
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">
<linearGradient id="sky" x2="0" y2="1"><stop stop-color="${sky[0]}"/><stop offset=".7" stop-color="${sky[1]}"/></linearGradient>
<rect width="100%" height="100%" fill="url(#sky)"/>
<circle cx="${width * (0.2 + part(1) * 0.6)}" cy="${height * (0.2 + part(2) * 0.2)}" r="${size * 0.09}" fill="${sun}"/>
${[0, 1, 2].map(ridge).join('\n')}
</svg>`
}
