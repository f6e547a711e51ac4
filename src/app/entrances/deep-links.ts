import { Controller } from '@/core/controller'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import { initialLink } from '../start/initial-link'
import { openSoon } from './open-soon'

/** Addresses that the system hands to the app. */
export class DeepLinks extends Controller {
  /** The home tab then keeps its start popup to itself. */
  openedFromLink = false

  override onInit() {
    void this.handleInitial()                                  // first: one that has come since then is newer
    this.own(platform.links.onLink(uri => this.handle(uri)))
  }

  private async handleInitial() {
    const uri = initialLink.value ?? await platform.links.initial()
    initialLink.value = undefined
    if (uri) this.handle(uri)
  }

  private handle(uri: string) {
    this.openedFromLink = true
    if (!URL.canParse(uri)) return
    const { host, pathname, searchParams } = new URL(uri)
    const path = (host + pathname).replace(/^\/+/, '')         // a scheme's first part may count as host or as path
    if (path !== 'job/detail') return log('[MainCtrl] unknown deep link path:', path)
    const jobId = searchParams.get('id') ?? searchParams.get('jobId')
    if (jobId) openSoon('/job/detail', { jobId })
  }
}
