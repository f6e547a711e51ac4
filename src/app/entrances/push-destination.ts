/*
 * Turns a tapped push into the side, tab and chat to open, or undefined when neither page marker
 * matches. The parsing is lenient: an `ext` that isn't JSON is still searched for its
 * `page_index:` marker, while the other values are read from the parsed object only.
 */
import { readJson } from '@/core/net/json'
import { isObject, textOf } from '@/core/net/json-object'
import type { Identity } from '@/core/net/session'
import type { PushTap } from '@/platform/sdks/push'
import { otherIdentity } from '@/services/account/identity'
import { readImId } from '@/services/account/im-id'
import type { ChatArgs } from '@/services/im/open-chat'

interface Destination {
  side: Identity
  messagesTab?: boolean
  chat?: ChatArgs
}

/** Users are written to by merchants, and merchants by users; the service writes to both. */
function sideOf(peer: string, otherwise: Identity) {
  const { side } = readImId(peer)
  // An id that names no side falls to `otherwise`.
  return side ? otherIdentity(side) : otherwise
}

/** Where a tap on an offline push leads. What the sender attached stands in `entity`, or beside it. */
export async function pushDestination({ userID, ext }: PushTap, present: Identity, isLoggedIn: boolean): Promise<Destination | undefined> {
  const extras = await readJson(ext).catch(() => null)
  // A missing or null `entity` passes, but one of another kind, such as a string, discards the
  // values beside it too.
  const top = isObject(extras) && isObject(extras.entity ?? {}) ? extras : {}
  const entity = isObject(top.entity) ? top.entity : {}
  // A key present in `entity` hides the one beside it, even when it is null there.
  const readPushExt = (key: string) => textOf((key in entity ? entity[key] : top[key]) ?? '')
  const pushExtMatchesPage = (page: string) =>
    entity.page_index === page || top.page_index === page || ext.includes(`page_index:${page}`) || ext.includes(`page_index: ${page}`)

  if (pushExtMatchesPage('im_list')) {
    const peer = readPushExt('im_account_id')
    const projectId = readPushExt('project_id')
    if (!isLoggedIn || !peer || !projectId) return { side: present, messagesTab: true }
    return { side: sideOf(peer, present), messagesTab: true, chat: { userID: peer, showName: '', projectId } }
  }
  if (userID && pushExtMatchesPage('chat_detail')) {
    const side = isLoggedIn ? sideOf(userID, present) : present
    const showName = readPushExt('senderNickName') || userID
    // Spreading `false` adds nothing, so `showReturnDialog` is absent on the merchant side.
    return { side, chat: { userID, showName, ...side === 'user' && { showReturnDialog: true } } }
  }
  return undefined
}
