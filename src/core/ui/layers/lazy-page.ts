import { defineAsyncComponent, defineComponent, h, onErrorCaptured, type Component } from 'vue'
import { lazily } from '../../utils/lazily'
import PageLoadError from './PageLoadError.vue'
import PageLoading from './PageLoading.vue'

/** A page whose code loads with its first opening, or when the app has nothing else to do. Once it is here, the page opens without a wait: `soon`, where one tap on the first screen leads there. */
export function lazyPage(load: () => Promise<{ default: Component }>, { soon = false } = {}): Component {
  let page: Component | undefined
  const loader = lazily(async () => page = (await load()).default, soon)
  const coming = defineAsyncComponent({ loader, loadingComponent: PageLoading, errorComponent: PageLoadError, delay: 200 })
  return defineComponent(() => {
    onErrorCaptured(() => page !== undefined)                // code that does not come is no fault of the page's
    const view = page ?? coming
    return () => h(view)
  })
}
