import { defineAsyncComponent, type Component } from 'vue'
import { lazily } from '../utils/lazily'
import LoadingView from './LoadingView.vue'
import PageLoadError from './PageLoadError.vue'

/** A page whose code loads with its first opening, or when the app has nothing else to do. */
export function lazyPage(load: () => Promise<{ default: Component }>): Component {
  return defineAsyncComponent({ loader: lazily(load), loadingComponent: LoadingView, errorComponent: PageLoadError, delay: 200 })
}
