/*
 * Plays the carrier's login in the browser: the number comes from the sandbox, a page is laid over
 * the app, and all that happens on it goes out as events. `open` holds the page that still counts.
 */
import { showAbove, type Shown } from '../above-app'
import { Inbox } from '../inbox'
import type { OneClickEvent, OneClickLogin } from '../sdks/one-click-login'
import CarrierPage from './CarrierPage.vue'
import { sandbox } from './sandbox-line'

const PAGE_SHOWN = '600001'
const NO_SIM_CARD = '600007'
const CANCELLED = '700000'

const events = new Inbox<OneClickEvent>()
const emit = (event: OneClickEvent) => events.put(event)
let open: Shown<OneClickEvent> | undefined

export const oneClickLogin: OneClickLogin = {
  async start(_appKey, page) {
    const phone = await sandbox.ask<string>('sim')
    if (!phone) return emit({ code: NO_SIM_CARD })
    // The old page's answer arrives after `open` has been replaced, so it emits nothing.
    open?.close()
    const shown = open = showAbove<OneClickEvent>(CarrierPage, { page, phone, onEvent: emit })
    emit({ code: PAGE_SHOWN })
    void shown.answer.then(event => {
      if (open !== shown) return      // closed by the app, which needs no event
      open = undefined
      emit(event ?? { code: CANCELLED })
    })
  },
  async closePage() {
    const shown = open
    // Cleared before closing, so that the page's end isn't taken for a cancellation.
    open = undefined
    shown?.close()
  },
  onEvent: listener => events.listen(listener),
}
