/*
 * Puts pieces on screen for tests: a banner that notes its tap and dismissal in `told`, a page
 * that fails twice before it holds, and a sheet whose setup throws each time.
 */
import { h } from 'vue'
import { Controller } from '@/core/controller'
import { stack } from '@/core/stack'
import { currentBanner } from '@/core/ui/notes/current-banner'
import { useController } from '@/core/view'
import MessageBanner from '@/features/im/banners/MessageBanner.vue'

/** What the pieces have reported, in order. */
export const told: string[] = []

export function showBanner(lasts = 60_000) {
  // With a fresh symbol as key Vue mounts a new banner, where it would otherwise patch the one on
  // screen.
  currentBanner.value = h(MessageBanner, {
    key: Symbol(), avatar: '', title: '甲', text: '在吗', lasts,
    onTap: () => told.push('tap'),
    onDismiss() {
      told.push('dismiss')
      currentBanner.value = undefined
    },
  })
}

const made = { started: 0, drawn: 0 }

/** The first one fails to start, the second when its words change. */
class Flawed extends Controller {
  words?: string = '在'
  override onInit() {
    if (!made.started++) throw new Error('at the start')
    // `made` outlives the controller. Start two sets `words` to undefined, so `toString()` throws
    // while drawing; start three finds `drawn` at 1 and gets its words.
    this.after(500, () => { this.words = made.drawn++ ? '好了' : undefined })
  }
}

export const showFlawedPage = () => void stack.show('page', {
  setup() {
    const c = useController(Flawed)
    return () => h('p', c.words!.toString())
  },
})

export const showBrokenSheet = () => void stack.show('sheet', { setup() { throw new Error('always') } }, {}, { closesOutside: false })
