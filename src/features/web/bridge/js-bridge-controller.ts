import type { Args } from '@/core/controller'
import { isObject, textOf } from '@/core/net/json-object'
import { stack, type Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import type { WebView, WebViewEvents } from '@/platform/web-views'
import { allowedOrigins, isFromService } from '@/services/web/allowed-origins'
import { FramedPage, type SeenPage } from '@/services/web/framed-page'
import { webAddress } from '@/services/web/web-address'
import { accountCommands } from './account-commands'
import { activityCommands } from './activity-commands'
import { CommandRefusal, failureText, Params, type CallingPage, type Command } from './command'
import { mediaCommands } from './media-commands'
import { navigationCommands } from './navigation-commands'
import { paymentCommands } from './payment-commands'

/** How the app answers a page. */
type Reply = { success: true, data?: unknown } | { success: false, error: string, resultStatus?: string }

const commands: Record<string, Command> = {
  ...accountCommands, ...mediaCommands, ...navigationCommands, ...paymentCommands, ...activityCommands,
}

/** One file at a time, whichever page offers it. */
let apkDownloading = false

/** A page of the service, and what it may ask of the app. */
export class JsBridgeController extends FramedPage implements CallingPage, WebViewEvents {
  override readonly stepsBack = true
  fullScreen = false
  projectData?: Record<string, unknown>
  countdownSeconds?: number
  fromMyItems = false
  private showNavBar = false
  private webView?: WebView
  /** The page on its way is the service's: it has said so itself. */
  private announced = false
  /** The person has gone back from a foreign page, and no page of the service has come since. */
  private isLeaving = false

  override onInit({ url, title, showNavBar, fullScreen, projectData, countdownSeconds, fromMyItems }: Args, layer?: Layer) {
    const address = String(url ?? '')
    const query = new URL(webAddress(address) ?? 'about:blank').searchParams
    super.onInit({ title: query.get('title') || title }, layer)
    this.showNavBar = showNavBar === true || query.get('showBar') === 'true'
    this.fullScreen = fullScreen === true || query.get('isFullscreen') === 'true'
    if (isObject(projectData) && Object.keys(projectData).length) this.projectData = projectData
    if (Number(countdownSeconds) > 0) this.countdownSeconds = Number(countdownSeconds)
    this.fromMyItems = fromMyItems === true
    void this.show(address)
  }

  /** Only the service's own pages have a way back of their own, and only once they are there. */
  get hasBar() {
    return this.failed || this.late || Boolean(this.foreign) || (this.showNavBar && !this.fullScreen)
  }

  connect = (frame: HTMLIFrameElement) => {
    this.webView?.disconnect()
    this.webView = platform.webViews.connect(frame, allowedOrigins(), this)
    this.own(this.webView.disconnect)
  }

  override onArrive() {
    super.onArrive()
    this.announced = true
    this.onOwnPage()
  }

  private onOwnPage() {
    this.foreign = undefined
    this.isLeaving = false
  }

  onLeave(url: string) {
    this.announced = false
    if (webAddress(url) && !isFromService(url)) this.foreign = url
  }

  /** An address or a link can lead anywhere, be it to an error. The service's pages are those that the app can read, or that announce themselves. */
  override onPageFinished(page?: SeenPage) {
    super.onPageFinished(page)
    if (page) this.onOwnPage()
    else if (!this.announced) this.foreign ??= this.address
    this.announced = false
  }

  get isInFront() {
    return stack.page === this.layer
  }

  leave() {
    this.layer?.close()
  }

  /** Some foreign pages answer each step back with a new page: the second one leaves them all. Where pages say whose they are, one that doesn't may be such. */
  stepBack = () => {
    if (this.isLeaving || stack.top !== this.layer) return this.leave()        // a step would close what lies above
    this.isLeaving = Boolean(this.foreign && (this.arrived || !isFromService(this.foreign)))
    platform.webViews.goBack()
  }

  onCall = async (handler: string, args: unknown[]): Promise<Reply> =>
    handler === 'BountyHandler' ? this.onBountyHandler(args) : this.errorResult(`unknown handler: ${handler}`)

  async onBountyHandler([call]: unknown[]): Promise<Reply> {
    if (call === undefined || call === null) return this.errorResult('empty args')
    const params = new Params(call)
    const name = params.text('cmd')
    log('BountyHandler ======', name)
    return this.dispatch(name, params.get('data'))
  }

  async dispatch(name: string, data?: unknown): Promise<Reply> {
    const command = Object.hasOwn(commands, name) ? commands[name] : undefined
    if (!command) return this.errorResult(`unknown command: ${name}`)
    try {
      return this.successResult(await command(new Params(data), this))
    } catch (error) {
      log(`[JSBridge] ${name}:`, error)
      return this.errorResult(failureText(error), error instanceof CommandRefusal ? error.resultStatus : undefined)
    }
  }

  /** 64-bit ids go as text: a page's script has no numbers for them. */
  private successResult(data: unknown): Reply {
    return { success: true, ...data !== undefined && data !== null && { data: JSON.parse(textOf(data)) } }
  }

  private errorResult(error: string, resultStatus?: string): Reply {
    return { success: false, error, ...resultStatus !== undefined && { resultStatus } }
  }

  invokeCallback(callback: string, payload: Record<string, unknown>) {
    if (callback) this.evaluate(`window[${JSON.stringify(callback)}](${JSON.stringify(payload)})`)
  }

  evaluate(script: string) {
    if (!this.closed) this.webView?.evaluate(script)
  }

  onDownload = async (url: string) => {
    if (!URL.canParse(url) || !/^https?:$/.test(new URL(url).protocol)) return
    if (apkDownloading) return ToastUtil.show('正在下载中...')
    apkDownloading = true
    ToastUtil.show('开始下载')
    const fileName = new URL(url).pathname.split('/').pop() || 'update.apk'
    try {
      await platform.downloads.download({ url, fileName, title: fileName.replaceAll('.apk', '').replace(/_\d{8,}.*$/, '') })
    } catch (error) {
      log('downloadApk error:', error)
    } finally {
      apkDownloading = false
    }
  }
}
