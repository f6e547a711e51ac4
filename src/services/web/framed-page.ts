import { Controller, type Args } from '@/core/controller'
import type { Layer } from '@/core/stack'
import { log } from '@/core/utils/log'
import { isFromService } from './allowed-origins'
import { isFrameable, webAddress } from './web-address'

const TIME_LIMIT = 15_000
const LONG = 2000

/** What the app may know of the page that a frame shows: nothing of another origin's. */
export interface SeenPage {
  title: string
  host: string
  /** How the server answered, where the browser tells. */
  status?: number
}

/** A page from outside in a frame. Finds out whether it has come: a frame itself says nothing of failures. */
export class FramedPage extends Controller {
  title = ''
  /** The address that the frame was given. */
  address?: string
  /** Where the page is that shows, as far as the app knows, unless it is surely the service's own; the phone's browser can show it too. */
  foreign?: string
  loaded = false
  failed = false
  /** Whether the page has not come for a while. */
  late = false
  /** The page has said so itself. */
  protected arrived = false
  /** May use the camera and the microphone. */
  needCamera = false
  /** The back key goes through the pages that links have opened in the frame, before it closes the page. */
  readonly stepsBack: boolean = false
  protected layer?: Layer
  private stopWaiting = () => {}

  override onInit({ title }: Args, layer?: Layer) {
    this.title = String(title ?? '')
    this.layer = layer
  }

  /** From the service itself: it gets all that a page can have in a frame. */
  get trusted() {
    return Boolean(this.address && isFromService(this.address))
  }

  show(url: string) {
    this.address = webAddress(url)
    return this.load()
  }

  get unencrypted() {
    return Boolean(this.address && !isFrameable(this.address))
  }

  load = async () => {
    this.stopWaiting()
    this.failed = this.loaded = this.late = this.arrived = false
    const { address } = this
    log('[WebView]', address?.replace(/[?#].*/, ''))
    this.foreign = address && !isFromService(address) ? address : undefined
    if (!address || this.unencrypted) return this.fail()
    this.stopWaiting = this.after(TIME_LIMIT, this.fail)
    const isNewest = this.turn()
    this.after(LONG, () => { this.late ||= isNewest() && !this.loaded && !this.arrived })
    const there = await answers(address)
    if (!isNewest()) return
    if (there) this.stopWaiting()              // its pictures may take longer
    else if (!this.arrived) this.fail()
  }

  onArrive() {
    this.stopWaiting()
    this.arrived = true
    this.late = false
  }

  onPageFinished(page?: SeenPage) {
    if (Number(page?.status) >= 400) {
      if (this.loaded) this.layer?.coverFrameHistory()       // the frame goes, and its links' entries would swallow the back key
      return this.fail()
    }
    this.stopWaiting()
    this.loaded = true
    this.late = false
    this.title ||= page?.title ?? ''
  }

  private fail = () => {
    this.stopWaiting()
    this.failed = true
  }
}

/** Whether the page's server can be reached. It is not asked for the page itself, because some links serve only once. */
async function answers(address: string) {
  try {
    await fetch(new URL('/', address), { method: 'HEAD', mode: 'no-cors', credentials: 'omit', referrerPolicy: 'no-referrer' })
    return true
  } catch {
    return false
  }
}
