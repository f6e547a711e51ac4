import type { PushTap } from './push'

/** The peer that a push's extension names, as "c2c_…" or "group_…", or by its sender. Throws when it is no JSON. */
export function parsePushExt(ext: string): Pick<PushTap, 'userID' | 'groupID'> {
  const { conversationID, entity } = Object(JSON.parse(ext)) as { conversationID?: unknown, entity?: { chatType?: unknown, sender?: unknown } }
  const [, kind, id] = /^(c2c|group)_(.+)$/.exec(String(conversationID)) ?? [undefined, chatKinds[Number(entity?.chatType)], entity?.sender]
  if (!kind || !id) return {}
  return kind === 'c2c' ? { userID: String(id) } : { groupID: String(id) }
}

const chatKinds = [undefined, 'c2c', 'group']
