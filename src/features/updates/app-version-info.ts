import { JsonObject } from '@/core/net/json-object'

/** What the version check answers. */
export type AppVersionInfo = ReturnType<typeof AppVersionInfo.fromJson>

export const AppVersionInfo = {
  /** Strict: one value of another kind fails the whole reading, also of what isn't kept. */
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    from.int('safeMode')
    from.int('timestamp')
    return {
      /** "optional" or "force" offers an update on the about page. */
      status: from.text('status'),
      versionCode: from.text('versionCode'),
      downloadUrl: from.text('downloadUrl'),
      remark: from.text('remark'),
      /** What the main frames do by themselves: 0 nothing, 1 offer the update, 2 insist on it. */
      popUp: from.int('popUp') ?? 0,
    }
  },
}
