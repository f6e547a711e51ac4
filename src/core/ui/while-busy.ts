import { stack, type Layer } from '../stack'
import BusyView from './BusyView.vue'

const PATIENCE = 400

/** Says that the app is at work when `work` takes more than a moment, and keeps other taps away until it is done. */
export async function whileBusy<T>(work: Promise<T>, text = '加载中...'): Promise<T> {
  let cover: Layer | undefined
  const timer = setTimeout(() => {
    cover = stack.show('dialog', BusyView, { text }, { closesOutside: false, mayGoBack: () => false })
  }, PATIENCE)
  try {
    return await work
  } finally {
    clearTimeout(timer)
    cover?.close()
  }
}
