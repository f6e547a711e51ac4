import { JsonObject } from '@/core/net/json-object'

/** A publisher with whom the person has been in contact about a project. */
export type ContactRecord = ReturnType<typeof ContactRecord.fromJson>

export const ContactRecord = {
  /** Lenient: what is missing or of another kind is empty. */
  fromJson(json: unknown) {
    const from = new JsonObject(json, true)
    const text = (key: string) => from.text(key) ?? ''
    const [applyId, projectId, mchImAccountId] = [from.asText('applyId') ?? '', from.asText('projectId') ?? '', text('mchImAccountId')]
    return {
      id: [applyId, projectId, mchImAccountId].join(),
      applyId,
      projectId,
      projectTitle: text('projectTitle'),
      mchNickname: text('mchNickname'),
      mchAvatar: text('mchAvatar'),
      /** The publisher's account in the IM cloud. */
      mchImAccountId,
      createTime: text('createTime'),
    }
  },
}
