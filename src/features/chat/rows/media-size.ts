const LONGER_SIDE = 180

/** How large a picture stands among the messages: as its own proportions ask, where they are known. */
export function mediaSize(width = 0, height = 0, otherwise: [width: number, height: number]) {
  const [w, h] = width > 0 && height > 0 ? [width, height].map(side => side / Math.max(width, height) * LONGER_SIDE) as [number, number] : otherwise
  return { width: `${w}px`, height: `${h}px` }
}
