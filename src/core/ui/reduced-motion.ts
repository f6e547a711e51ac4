/** `matches` while the person wants less motion. */
export const reducedMotion = matchMedia('(prefers-reduced-motion: reduce)')
