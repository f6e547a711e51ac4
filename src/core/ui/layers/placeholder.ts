import { h, type Component } from 'vue'
import { lazyPage } from './lazy-page'

const PlaceholderPage = lazyPage(() => import('./PlaceholderPage.vue'))

/** Stands for a page that is still to come. */
export const placeholder = (title: string): Component => () => h(PlaceholderPage, { title })
