import { shallowRef, type VNode } from 'vue'

/** The banner that is showing, with a key of its own; `BannerHost` draws it above all pages. */
export const currentBanner = shallowRef<VNode>()
