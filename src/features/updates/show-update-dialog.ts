import { stack } from '@/core/stack'
import { AppUpdate, type UpdateRules } from './app-update'
import type { AppVersionInfo } from './app-version-info'
import UpdateDialog from './UpdateDialog.vue'

const atStart: UpdateRules = {
  forced: info => info.popUp === 2,
  mayGoBack: (forced, downloaded) => !forced && !downloaded,
}
const onRequest: UpdateRules = {
  forced: info => info.status === 'force',
  mayGoBack: (forced, downloaded) => !forced || downloaded,
}

/** The main frames' own offer; ends when the dialog closes. */
export const showUpdateDialog = (info: AppVersionInfo) => show(info, atStart)

/** The offer to somebody who has asked for updates. */
export const showAboutUpdateDialog = (info: AppVersionInfo) => show(info, onRequest)

function show(info: AppVersionInfo, rules: UpdateRules) {
  const update = new AppUpdate(info, rules)
  return stack.show('dialog', UpdateDialog, { update }, {
    closesOutside: !update.forced, mayGoBack: () => update.mayGoBack, stays: update.forced,
  }).result
}
