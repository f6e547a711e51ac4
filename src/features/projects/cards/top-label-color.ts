/** The back end's colours are integers, as text: alpha, red, green and blue, "0xFFFA9C48". */
export function topLabelColor(text: string): string {
  const value = /^(0x[\da-f]+|\d+)$/i.test(text) ? Number(text) : 0xfffa9c48
  const [alpha, ...rgb] = [24, 16, 8, 0].map(shift => Math.floor(value / 2 ** shift) % 256)
  return `rgb(${rgb.join(' ')} / ${alpha! / 255})`
}
