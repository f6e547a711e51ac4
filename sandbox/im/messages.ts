/*
 * Registers the control page's messaging commands, which hand their values to the cloud or to the
 * crowd helpers.
 */
import type { Servers } from '../endpoint'
import { Refusal } from '../refusal'
import { sendCrowd, sendFlood, sendTalk } from './crowd'

/** What people write on the control page's word. */
export function messages({ control, world: { im } }: Servers) {
  control('say', 'object', ({ from, to, text, needReadReceipt }) => {
    // The cloud reports failure by a code instead of throwing, so the code is turned into a
    // Refusal here.
    const { code, desc } = im.send(from, to, text, {}, { needReadReceipt: Boolean(needReadReceipt) })
    if (code) throw new Refusal(code, desc)
  })
  control('imCrowd', 'text', account => sendCrowd(im, account))
  control('imFlood', 'text', account => sendFlood(im, account))
  control('imTalk', 'object', ({ from, to }) => sendTalk(im, from, to))
  control('imSignatureExpired', 'bool', () => im.expireLogins())
}
