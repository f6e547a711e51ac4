import type { Args } from '@/core/controller'
import { readJson } from '@/core/net/json'
import { isObject, textOf } from '@/core/net/json-object'
import type { Identity } from '@/core/net/session'
import type { PushTap } from '@/platform/sdks/push'

interface Destination {
  messagesTab?: boolean
  page?: { route: string, args: Args }
}

/** Where a tap on an offline push leads. What the sender attached stands in `entity`, or beside it. */
export async function pushDestination({ userID, ext }: PushTap, side: Identity, isLoggedIn: boolean): Promise<Destination> {
  const extras = await readJson(ext).catch(() => null)
  const top = isObject(extras) && isObject(extras.entity ?? {}) ? extras : {}
  const entity = isObject(top.entity) ? top.entity : {}
  const _readPushExt = (key: string) => textOf((key in entity ? entity[key] : top[key]) ?? '')
  const _pushExtMatchesPage = (page: string) =>
    entity.page_index === page || top.page_index === page || ext.includes(`page_index:${page}`) || ext.includes(`page_index: ${page}`)

  if (_pushExtMatchesPage('im_list')) {
    const peer = _readPushExt('im_account_id')
    const projectId = _readPushExt('project_id')
    if (!isLoggedIn || !peer || !projectId) return { messagesTab: true }
    const route = peer.startsWith('app_') ? '/merchant/chat/detail' : '/chat/detail'
    return { messagesTab: true, page: { route, args: { userID: peer, projectId } } }
  }
  if (userID && _pushExtMatchesPage('chat_detail')) {
    const args = { userID, showName: _readPushExt('senderNickName') || userID }
    return {
      page: side === 'merchant'
        ? { route: '/merchant/chat/detail', args }
        : { route: '/chat/detail', args: { ...args, showReturnDialog: true } },
    }
  }
  return {}
}
