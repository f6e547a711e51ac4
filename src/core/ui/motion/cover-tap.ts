const DOUBLE_TAP = 300
/** How far beside the first half of a double tap the second can come down, in px. */
const REACH = 40

/** For a moment nothing can be tapped right where `tap` was: the second half of a double tap must not reach what has come to lie there. Quick taps elsewhere get through. */
export function coverTap({ clientX, clientY }: MouseEvent) {
  const cover = document.createElement('i')
  Object.assign(cover.style, { position: 'fixed', left: `${clientX - REACH}px`, top: `${clientY - REACH}px`, width: `${2 * REACH}px`, height: `${2 * REACH}px` })
  document.documentElement.append(cover)
  setTimeout(() => cover.remove(), DOUBLE_TAP)
}

/** Whether it has hit such a cover, and means nothing. */
export const isCovered = ({ target }: Event) => (target as Element).parentElement === document.documentElement
