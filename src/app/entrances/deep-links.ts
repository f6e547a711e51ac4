import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import { Launch } from '@/services/launch'
import { visitSoon } from './visit-soon'

/** Addresses that the system hands to the app. */
export class DeepLinks extends Controller {
  private readonly launch = locator.put(Launch)

  override onInit() {
    void this.handleInitial()                                  // first: one that has come since then is newer
    this.own(platform.links.onLink(uri => this.handle(uri)))
  }

  private async handleInitial() {
    const uri = this.launch.link ?? await platform.links.initial()
    this.launch.link = undefined
    if (uri) this.handle(uri)
  }

  private handle(uri: string) {
    this.launch.byLink = true
    if (!URL.canParse(uri)) return
    const { host, pathname, searchParams } = new URL(uri)
    const path = (host + pathname).replace(/^\/+/, '')         // a scheme's first part may count as host or as path
    if (import.meta.env.DEV && path === 'testPage') return visitSoon('/testPage')
    if (path !== 'job/detail') return log('[MainCtrl] unknown deep link path:', path)
    const jobId = searchParams.get('id') ?? searchParams.get('jobId')
    if (jobId) visitSoon('/job/detail', { jobId })
  }
}
