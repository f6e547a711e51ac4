import { shallowReactive } from 'vue'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import type { AppVersionInfo } from './app-version-info'

/** How a dialog reads "forced", and when the back key may close it. */
export interface UpdateRules {
  forced: (info: AppVersionInfo) => boolean
  mayGoBack: (forced: boolean, downloaded: boolean) => boolean
}

/** One offered update, from the offer to the installer. A download goes on when its dialog is closed. */
export class AppUpdate {
  downloading = false
  /** The share of the file that is here, from 0 to 1. */
  progress = 0
  downloadedPath?: string

  constructor(readonly info: AppVersionInfo, private readonly rules: UpdateRules) {
    return shallowReactive(this)
  }

  get forced() {
    return this.rules.forced(this.info)
  }

  get mayGoBack() {
    return this.rules.mayGoBack(this.forced, Boolean(this.downloadedPath))
  }

  /** The main button: downloads the update, then hands it to the installer. */
  async proceed() {
    if (this.downloading) return
    if (this.downloadedPath) await platform.updates.install(this.downloadedPath)
    else await this.startUpdate()
  }

  private async startUpdate() {
    const url = this.info.downloadUrl
    if (!url) ToastUtil.show('下载地址不存在')
    else if (!isTrusted(url)) ToastUtil.show('下载地址无效')
    else if (url.endsWith('.apk')) await this.downloadAndInstall(url)
    else await platform.launcher.openExternal(url).catch(() => ToastUtil.show('打开下载链接失败，请稍后重试'))
  }

  private async downloadAndInstall(url: string) {
    this.downloading = true
    this.progress = 0
    try {
      this.downloadedPath = await platform.updates.download(url, share => { this.progress = share })
    } catch (error) {
      log('[ApkInstall] download error:', error)
      ToastUtil.show('下载失败')
    } finally {
      this.downloading = false
    }
  }
}

/** A new version comes over https alone, or from where the app itself comes from. */
function isTrusted(url: string) {
  if (!URL.canParse(url)) return false
  const { protocol, origin } = new URL(url)
  return protocol === 'https:' || protocol === 'http:' && origin === globalThis.location?.origin
}
