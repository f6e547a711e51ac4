import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'

declare module '@/core/pages' {
  interface PageArgs {
    '/webView': { url: string, title: string, needCamera?: true }
    '/jsBridgeWebView': ServicePageArgs
  }
}

/** What its own address says about title, bar and height counts too. */
interface ServicePageArgs {
  url: string
  title?: string | null
  showNavBar?: boolean
  fullScreen?: boolean
  /** What the page can ask the app about the project that it belongs to. */
  projectData?: Record<string, unknown>
  countdownSeconds?: number
  fromMyItems?: boolean
  umengAppKey?: string
}

export const webPages = {
  '/webView': { view: lazyPage(() => import('./WebPage.vue')) },
  '/jsBridgeWebView': { view: lazyPage(() => import('./bridge/JsBridgeWebView.vue')) },
} satisfies Record<string, Route>
