import { absentPush } from '../absent'
import { Inbox } from '../inbox'
import type { Push, PushTap } from '../push'
import { parsePushExt } from '../push-ext'
import { sandbox } from './sandbox-line'

const hostTaps = new Inbox<Record<string, string>>()
let onRegisteredTap: ((tap: PushTap) => void) | undefined

/** The service's own callback gets a tap once it is registered; before that, the phone delivers it. */
function deliver(tap: PushTap) {
  if (onRegisteredTap) onRegisteredTap(tap)
  else hostTaps.put({ ext: tap.ext })
}

export const push: Push = {
  ...absentPush,
  async register(_imAppId, onTap) {
    onRegisteredTap = onTap
    return { code: 0, message: '' }
  },
  vendor: async () => 'sandbox',
  parseExt: async ext => parsePushExt(ext),
  onTap: listener => hostTaps.listen(listener),
  async markTapReady() {
    sandbox.told<PushTap>('push').listen(deliver)
  },
}
