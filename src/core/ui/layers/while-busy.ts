import { stack, type Layer } from '../../stack'
import { Stopped } from '../../stopped'
import BusyView from './BusyView.vue'

/** So many ms the app works without a word. */
export const patience = { ms: 400 }

/**
 * Says that the app is at work when `work` takes more than a moment, and keeps other taps away until it is done.
 * What has opened since stays free, as a question that `work` asks.
 * With `giveUp`, which makes `work` end, the person need not wait for it, and meets it on no other page.
 */
export async function whileBusy<T>(work: Promise<T>, text = '加载中...', giveUp?: () => void): Promise<T> {
  const { page } = stack
  const newest = stack.top?.id ?? 0
  let cover: Layer | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  const mayGoBack = () => {
    giveUp?.()
    return false
  }
  const show = () => {
    if (giveUp && stack.page !== page || (stack.top?.id ?? 0) > newest) return
    stop()
    cover = stack.show('dialog', BusyView, { text, giveUp }, { closesOutside: false, mayGoBack })
  }
  const showSoon = () => {
    clearTimeout(timer)
    timer = setTimeout(show, patience.ms)
  }
  const stop = stack.changed.listen(showSoon)
  showSoon()
  try {
    return await work
  } finally {
    clearTimeout(timer)
    stop()
    cover?.close()
  }
}

/** The same for what costs nothing: the person need not wait for it, and what they have begun is `Stopped` then. */
export function whileWanted<T>(work: Promise<T>): Promise<T> {
  let giveUp!: () => void
  const givenUp = new Promise<never>((_resolve, reject) => { giveUp = () => reject(new Stopped()) })
  return whileBusy(Promise.race([work, givenUp]), undefined, giveUp)
}

/** Whoever closes the page has `Stopped` what they wait for, so that they can begin anew at once. */
export function untilLeft<T>(work: Promise<T>): Promise<T> {
  const { page } = stack
  return new Promise((resolve, reject) => {
    const stop = stack.changed.listen(() => { if (page && !stack.layers.includes(page)) reject(new Stopped()) })
    work.finally(stop).then(resolve, reject)
  })
}
