/**
 * Gives a drawing its colours by name. seedOf folds a name into a whole number from 0 to 1000002,
 * and paletteOf turns such a number into one of the fixed palettes, so the same name leads to the
 * same colours each time.
 */
export interface Palette {
  sky: string
  ground: string
  deep: string
  mid: string
  pale: string
  pop: string
}

const palettes: readonly Palette[] = [
  { sky: '#d5eed3', ground: '#9ad3a2', deep: '#1f6b46', mid: '#4aa26c', pale: '#e6f5e0', pop: '#ffb84d' },
  { sky: '#ffe4cf', ground: '#ffbd97', deep: '#9c4526', mid: '#e8794a', pale: '#fff0e2', pop: '#3f9a94' },
  { sky: '#d6e9fb', ground: '#9dc7ef', deep: '#234f86', mid: '#4f8fd0', pale: '#e8f3fd', pop: '#ffcf5c' },
  { sky: '#e8e1fb', ground: '#bfaeee', deep: '#4b3a8c', mid: '#7f69cf', pale: '#f2eefe', pop: '#ff9aa8' },
  { sky: '#fff2c6', ground: '#ffd874', deep: '#7d5200', mid: '#e09a1c', pale: '#fffae6', pop: '#e8604c' },
  { sky: '#fde0e6', ground: '#f5adbe', deep: '#8e2c4c', mid: '#d75f82', pale: '#fff0f3', pop: '#ffc94d' },
  { sky: '#d3f1ec', ground: '#92d6cb', deep: '#16605b', mid: '#35a195', pale: '#e6f8f5', pop: '#ff9d5c' },
  { sky: '#f2eadd', ground: '#dcc9ab', deep: '#5f4527', mid: '#a98350', pale: '#faf5ec', pop: '#4f9d69' },
]

/** A small number that a name always leads to. */
export const seedOf = (name: string) => [...name].reduce((sum, character) => (sum * 31 + character.codePointAt(0)!) % 1_000_003, 7)

/**
 * The seed must be a whole number of 0 or more. 'A' gives 7 × 31 + 65 = 282, and 282 % 8 = 2 picks
 * the third palette.
 */
export const paletteOf = (seed: number) => palettes[seed % palettes.length]!
