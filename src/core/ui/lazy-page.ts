import { defineAsyncComponent, type Component } from 'vue'
import LoadingView from './LoadingView.vue'
import PageLoadError from './PageLoadError.vue'

type Load = () => Promise<{ default: Component }>
const waiting: Load[] = []

/** A page whose code loads with its first opening, or when the app has nothing else to do. */
export function lazyPage(load: Load): Component {
  waiting.push(load)
  return defineAsyncComponent({ loader: load, loadingComponent: LoadingView, errorComponent: PageLoadError, delay: 200 })
}

/** Fetches the pages' code one after the other, so that they open at once, also without a network. */
export async function preloadPages() {
  for (const load of waiting.splice(0)) {
    await new Promise(resolve => requestIdleCallback(resolve))
    await load().catch(() => {})
  }
}
