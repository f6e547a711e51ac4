/*
 * Draws trade covers, logo tiles and faces as SVG text. A number made from the name, or given by
 * the caller, picks the palette and the variants, so the same input gives the same picture. Motifs
 * are written with names of tones in place of colours, and are coloured on their way into a cover
 * or logo.
 */
import { motifs } from './motifs'
import { paletteOf, seedOf, type Palette } from './palettes'

/**
 * Replaces quoted tone names such as "deep" with the palette's colour for them. A motif that isn't
 * known is drawn as the store.
 */
const toned = (motif: string, palette: Palette) =>
  (motifs[motif] ?? motifs.store!).replace(/"(deep|mid|pale|pop)"/g, (_, tone: keyof Palette) => `"${palette[tone]}"`)

/** What stands behind a motif whose middle is at 0, 0 and whose size is 1. */
const backdrops = [
  '<circle r=".68"/>',
  '<path d="M-.58.6V0a.58.58 0 0 1 1.16 0v.6z"/>',
  '<circle cx=".5" cy="-.42" r=".3"/><circle cx="-.6" cy="-.3" r=".12"/>',
]

/** A still life of some trade; the name decides about colours and setting. */
export function cover(name: string, width: number, height: number) {
  const seed = seedOf(name)
  const palette = paletteOf(seed)
  // At 400 by 300 the size is 204 and the floor lies at 211.2. The motif is drawn on a field of
  // 100 units, so it is scaled by 2.04 and moved to 98, 48, which centres it. The name "coffee-7"
  // draws the motif "coffee"; the 7 only changes the seed.
  const size = Math.min(width, height) * 0.68
  const floor = height / 2 + size * 0.3
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">
<path d="M0 0h${width}v${height}H0z" fill="${palette.sky}"/>
<g transform="translate(${width / 2} ${height / 2}) scale(${size})" fill="#fff" opacity=".42">${backdrops[seed % backdrops.length]}</g>
<path d="M0 ${floor}h${width}V${height}H0z" fill="${palette.ground}"/>
<g transform="translate(${(width - size) / 2} ${(height - size) / 2}) scale(${size / 100})">${toned(name.split('-')[0]!, palette)}</g></svg>`
}

/** The same on a small tile, for quick entries and the avatars of businesses. */
export function logo(motif: string, seed = Object.keys(motifs).indexOf(motif)) {
  // Below, a scale of .72 with an offset of 14 leaves an even margin of 14 around the motif.
  const palette = paletteOf(seed)
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100"><path d="M0 0h100v100H0z" fill="${palette.ground}"/>
<g transform="translate(14 14) scale(.72)">${toned(motif, palette)}</g></svg>`
}

const skins = ['#f6d3b8', '#eebf9c', '#d9a07a', '#f9dcc6']
const hairs = ['#3a2a24', '#5b3b2a', '#222831', '#8a5a3c']
const short = [
  'M27 44c-2-34 48-34 46 0-6-8-14-13-24-13s-16 5-22 13z',
  'M28 42c-4-10 2-20 11-20 6-9 29-5 31 6 5 3 4 10 2 14-4-6-9-8-15-8-10 4-22 3-29 8z',
]
const long = [
  'M25 66c-6-58 56-58 50 0-6 2-8-2-8-8 2-10-3-20-13-21-14 4-24 6-22 21 0 6-1 10-7 8z',
  'M41 22a9 9 0 1 1 18 0c13 4 17 15 14 27-3-9-9-15-15-16-9 5-23 3-31 16-3-12 1-23 14-27z',
]

/** Somebody, seen from the front. */
export function face(seed: number, sex?: 1 | 2 | null) {
  const palette = paletteOf(seed)
  // Sex 1 leaves the short cuts, 2 the long ones, and anything else all four.
  const haircuts = [...sex === 2 ? [] : short, ...sex === 1 ? [] : long]
  // Different divisors keep the choices from moving in step. Seed 7 with all four haircuts takes
  // cut 3, skin 3 (7 / 2 rounded down) and hair 2 (7 / 3 rounded down), counted from 0.
  const part = <T>(list: readonly T[], by: number) => list[Math.floor(seed / by) % list.length]!
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100"><path d="M0 0h100v100H0z" fill="${palette.ground}"/>
<path d="M16 100c0-20 14-28 34-28s34 8 34 28z" fill="${palette.deep}"/><path d="M42 62h16v12a8 8 0 0 1-16 0z" fill="${part(skins, 2)}"/>
<circle cx="50" cy="48" r="21" fill="${part(skins, 2)}"/><path d="${part(haircuts, 1)}" fill="${part(hairs, 3)}"/>
<circle cx="42" cy="50" r="2.2" fill="#333"/><circle cx="58" cy="50" r="2.2" fill="#333"/>
<path d="M44 58q6 5 12 0" fill="none" stroke="#333" stroke-width="2" stroke-linecap="round"/></svg>`
}
