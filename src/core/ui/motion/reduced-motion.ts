/** `matches` while the person wants less motion; tests have no screen to ask. */
export const reducedMotion = typeof matchMedia === 'function' ? matchMedia('(prefers-reduced-motion: reduce)') : { matches: true }
