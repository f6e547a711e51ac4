import type { AppVersionInfo } from './update/app-version-info'

const DELAY = 500

/** Whether an update has been offered in this run. In-app banners then stay away. */
export const updatePrompt = { shown: false }

/** Opens the update dialog when the version check wants one. */
export function offerUpdate(info: AppVersionInfo) {
  if (info.popUp !== 1 && info.popUp !== 2) return
  updatePrompt.shown = true
  setTimeout(async () => {
    const { showUpdateDialog } = await import('./update/show-update-dialog')
    await showUpdateDialog(info)
  }, DELAY)
}
