/*
 * Drives the about page: its menu of documents and licences, the hidden channel dialog and the
 * check for updates. Both menus are worked out from the device configuration whenever they are
 * read, so they are empty until it is there. Taps on the logo are counted with a timer that starts
 * again at each tap.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { isObject } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { openImageGallery } from '@/features/media/open-image-gallery'
import { AppVersionInfo } from '@/features/updates/app-version-info'
import { showAboutUpdateDialog } from '@/features/updates/show-update-dialog'
import { whileHere } from '@/services/account/presence'
import { AppEnv } from '@/services/config/app-env'
import { DeviceConfigService } from '@/services/config/device-config-service'
import CurrentChannelDialog from './CurrentChannelDialog.vue'

/**
 * The keys are those of the configuration's `protocols`, and their order here is the order of the
 * menu.
 */
const titles = {
  user_agreement: '用户协议',
  privacy_policy: '隐私协议',
  personal_info_collection: '个人信息收集清单',
  personal_info_sharing: '个人信息共享清单',
  cancel_agreement: '注销协议',
  community_manage_rule: '社区管理规范协议',
  about_us: '关于我们',
}
const TAPS = 10
/**
 * Milliseconds that may pass between two taps, not for all ten together.
 */
const TAP_GAP = 2000

/**
 * Within this module it hides the browser's own `Document`. The whole object is handed to the web
 * view as its arguments.
 */
interface Document { title: string, url: string }

export class AboutUsController extends Controller {
  private readonly service = locator.get(DeviceConfigService)
  private taps = 0
  /**
   * Does nothing at first, so that the first tap can call it like any other.
   */
  private forgetTaps = () => {}

  /** The documents that the configuration names, in the order of the menu. */
  get documents(): Document[] {
    const protocols = this.service.config?.protocols ?? {}
    return Object.entries(titles).flatMap(([key, title]) => protocols[key] ? [{ title, url: protocols[key] }] : [])
  }

  /** Pictures of what allows the operator to do business. */
  get licences(): Document[] {
    const { businessLicenseImg, hrServiceLicenseImg } = this.service.config ?? {}
    return [{ title: '营业执照', url: businessLicenseImg ?? '' }, { title: '人力资源许可证', url: hrServiceLicenseImg ?? '' }].filter(({ url }) => url)
  }

  openDocument(document: Document) {
    stack.open('/webView', document)
  }

  openLicence({ url }: Document) {
    openImageGallery([url])
  }

  /** Ten quick taps show through which channel the app was installed. */
  tapLogo() {
    // The timer of the tap before must go first. Otherwise it would clear the count 2000 ms after
    // that tap, however quickly others followed.
    this.forgetTaps()
    if (++this.taps < TAPS) {
      this.forgetTaps = this.after(TAP_GAP, () => { this.taps = 0 })
      return
    }
    // No timer is running here any more, so the count has to be cleared by hand; else the very
    // next tap would show the dialog again.
    this.taps = 0
    stack.show('dialog', CurrentChannelDialog, { code: AppEnv.shownChannelCode })
  }

  checkUpdate = () => this.attempt('检查更新失败，请稍后重试', async () => {
    const reply = await whileHere(ApiClient.user.post('/app/version/check', { needAuth: false }))
    // `info` is `false` when the reply is no object. Only the statuses "optional" and "force" lead
    // to the dialog; a missing one is looked up as empty text and ends in the toast.
    const info = isObject(reply) && AppVersionInfo.fromJson(reply)
    if (info && ['optional', 'force'].includes(info.status ?? '')) await showAboutUpdateDialog(info)
    else ToastUtil.show('当前已是最新版本')
  })
}
