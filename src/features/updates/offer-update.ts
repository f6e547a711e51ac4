import type { AppVersionInfo } from './app-version-info'

const DELAY = 500

/** Whether an update has been offered in this run. In-app banners then stay away. */
export const updatePrompt = { shown: false }

let open = false

/** Opens the update dialog when the version check wants one. Both frames check, but one dialog is enough. */
export function offerUpdate(info: AppVersionInfo) {
  if (info.popUp !== 1 && info.popUp !== 2) return
  updatePrompt.shown = true
  setTimeout(async () => {
    if (open) return
    open = true
    try {
      const { showUpdateDialog } = await import('./show-update-dialog')
      await showUpdateDialog(info)
    } finally {
      open = false
    }
  }, DELAY)
}
