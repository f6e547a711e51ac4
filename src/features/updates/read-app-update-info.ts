import { JsonObject } from '@/core/net/json-object'
import type { AppVersionInfo } from './app-version-info'

/** The merchant back end's answer to the version check, as the update dialog takes it. */
export function readAppUpdateInfo(json: unknown): AppVersionInfo {
  const from = new JsonObject(json)
  const says = (key: string) => from.get(key) === true
  const offered = says('hasUpdate') && says('showDialog')
  return {
    status: null,
    versionCode: from.text('latestVersion'),
    downloadUrl: from.text('downloadUrl'),
    remark: null,
    popUp: !offered ? 0 : says('forceUpdate') ? 2 : 1,
  }
}
