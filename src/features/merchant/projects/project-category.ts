import { JsonObject } from '@/core/net/json-object'

/** What kind of project a merchant can publish. */
export type ProjectCategory = ReturnType<typeof ProjectCategory.fromJson>

export const ProjectCategory = {
  /** Strict: one value of another kind fails it. */
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    const text = (key: string) => from.text(key) ?? ''
    return { value: text('dictValue'), name: text('dictLabel'), remark: text('remark'), icon: text('icon') }
  },
}
