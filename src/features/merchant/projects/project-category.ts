import { JsonObject } from '@/core/net/json-object'

/** What kind of project a merchant can publish. */
export type ProjectCategory = ReturnType<typeof ProjectCategory.fromJson>

export const ProjectCategory = {
  /** Strict with what a project is published under. What only decorates it is left out when it can't be read. */
  fromJson(json: unknown) {
    const [from, forgiving] = [new JsonObject(json), new JsonObject(json, true)]
    return {
      value: from.text('dictValue') ?? '', name: from.text('dictLabel') ?? '',
      remark: forgiving.text('remark') ?? '', icon: forgiving.text('icon') ?? '',
    }
  },
}
