import { Controller, type Args } from '@/core/controller'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import { webAddress } from './web-address'

const TIME_LIMIT = 15_000

/** Shows a page from outside, and finds out whether it has come: a frame itself says nothing of failures. */
export class WebPageController extends Controller {
  title = ''
  needCamera = false
  /** What the frame shows. */
  address?: string
  loaded = false
  failed = false
  private url = ''
  private stopWaiting = () => {}

  override onInit({ url = '', title = '', needCamera }: Args) {
    this.url = String(url)
    this.title = String(title)
    this.needCamera = needCamera === true
    void this.load()
  }

  load = async () => {
    this.failed = this.loaded = false
    if (this.needCamera) await platform.permissions.requestCamera()
    const address = this.address = webAddress(this.url)
    log('[WebView]', address?.replace(/[?#].*/, ''), `needCamera=${this.needCamera}`)
    if (!address) return this.fail()
    this.stopWaiting = this.after(TIME_LIMIT, this.fail)
    const isNewest = this.turn()
    if (!await isThere(address) && isNewest()) this.fail()
  }

  onPageFinished = () => {
    this.stopWaiting()
    this.loaded = true
  }

  private fail = () => {
    this.stopWaiting()
    this.failed = true
  }
}

/** Of a foreign server only its silence shows, of the app's own also a refusal. */
async function isThere(address: string) {
  try {
    const { status } = await fetch(address, { method: 'HEAD', mode: 'no-cors', credentials: 'omit', referrerPolicy: 'no-referrer' })
    return status < 400
  } catch {
    return false
  }
}
