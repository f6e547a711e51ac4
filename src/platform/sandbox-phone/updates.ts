import { browserFiles, handOut } from '../files/files'
import type { Updates } from '../phone/updates'

export const updates: Updates = {
  async download(url, onProgress) {
    const { path } = await browserFiles.download(url, `update_${Date.now()}.apk`, onProgress)
    return path
  },
  /** The file becomes a download of the browser, which the system offers to install. */
  async install(path) {
    const file = await browserFiles.read(path)
    if (file) handOut(file)
  },
}
