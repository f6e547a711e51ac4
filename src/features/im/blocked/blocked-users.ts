import { messageOf } from '@/core/net/api-exception'
import { idValue } from '@/core/net/json'
import { JsonObject, readPage } from '@/core/net/json-object'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import type { ImConversation } from '@/platform/sdks/im'
import { currentSide } from '@/services/account/identity'
import { readImId } from '@/services/account/im-id'

/** The same records and calls on both sides. */
function blacklist() {
  const { client, root } = currentSide()
  return { client, path: `${root}/im/blacklist` }
}

/** Pages count from 1. */
export async function fetchBlockedUsers(page: number, size: number) {
  const { client, path } = blacklist()
  const reply = new JsonObject(await client.get(`${path}/list`, { page, size }))
  return { ...readPage(reply.list('records'), blockedUser), hasMore: reply.bool('hasMore') ?? false }
}

/** The back end's record of somebody whom the side in use has blocked. */
export type BlockedUser = ReturnType<typeof blockedUser>
/** What tells a person apart from all others, on both back ends. */
type BlockedParty = Pick<BlockedUser, 'blockedUserType' | 'blockedUserId'>

function blockedUser(json: unknown) {
  const from = new JsonObject(json)
  return {
    id: from.asText('id') ?? '0',
    blockedUserType: from.text('blockedUserType') ?? '',
    blockedUserId: from.asText('blockedUserId') ?? '0',
    blockedImAccount: from.text('blockedImAccount') ?? '',
    blockedName: from.text('blockedName') ?? '',
    blockedAvatar: from.text('blockedAvatar') ?? '',
  }
}

export const recordBlock = ({ userID, showName, faceUrl }: ImConversation, { blockedUserType, blockedUserId }: BlockedParty) => told(({ client, path }) =>
  client.post(path, {
    body: { blockedUserType, blockedUserId: idValue(blockedUserId), blockedImAccount: userID, blockedName: showName, blockedAvatar: faceUrl },
  }))

export const removeRecord = ({ blockedUserType, blockedUserId }: BlockedParty) => told(({ client, path }) =>
  client.delete(`${path}/item`, { blockedUserType, blockedUserId }))

/** The IM cloud has done it already, so a refusal is shown and changes nothing. */
async function told(request: (to: ReturnType<typeof blacklist>) => Promise<unknown>) {
  try {
    await request(blacklist())
  } catch (error) {
    ToastUtil.show(messageOf(error, ''))
  }
}

/** Reads from an account in the IM cloud whose it is. The service's own accounts are nobody's. */
export function parseImAccount(userID: string): BlockedParty | undefined {
  const { side, id } = readImId(userID)
  return /^\d+$/.test(id) ? { blockedUserType: side === 'merchant' ? 'MERCHANT' : 'APP_USER', blockedUserId: id } : undefined
}
