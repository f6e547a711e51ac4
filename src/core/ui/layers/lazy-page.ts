import { defineAsyncComponent, type Component } from 'vue'
import { lazily } from '../../utils/lazily'
import PageLoadError from './PageLoadError.vue'
import PageLoading from './PageLoading.vue'

/** A page whose code loads with its first opening, or when the app has nothing else to do. */
export function lazyPage(load: () => Promise<{ default: Component }>): Component {
  return defineAsyncComponent({ loader: lazily(load), loadingComponent: PageLoading, errorComponent: PageLoadError, delay: 200 })
}
