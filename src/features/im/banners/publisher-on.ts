import type { Layer } from '@/core/stack'

/** Whose project an open page shows, as their account in the IM cloud; for those who do without the page's code. */
export const publisherOn = new WeakMap<Layer, () => string>()
