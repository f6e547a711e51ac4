import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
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
    const { protocol, host, pathname, search, searchParams } = new URL(uri)
    const path = (host + pathname).replace(/^\/+/, '')         // a scheme's first part may count as host or as path
    if (import.meta.env.DEV && protocol === 'app:' && !searchParams.has('id')) return openForDeveloper(`/${path}`, search)
    if (path !== 'job/detail') return log('[MainCtrl] unknown deep link path:', path)
    const jobId = searchParams.get('id') ?? searchParams.get('jobId')
    const isInFront = stack.route === '/job/detail' && stack.page!.args.jobId === jobId          // perhaps with a question that waits there
    if (jobId && !isInFront) visitSoon('/job/detail', { jobId })
  }
}

/** Any page, with its arguments: "/company/detail?mchUserId=7&isVerified=true", and for one that is opened with a text "/faq_detail?3". */
function openForDeveloper(page: string, search: string) {
  if (!stack.routeOf(page as '/testPage')) return log('[MainCtrl] there is no page', page)
  const args = search.includes('=')
    ? Object.fromEntries(Array.from(new URLSearchParams(search), ([name, text]) => [name, valueOf(text)]))
    : valueOf(decodeURIComponent(search.slice(1)) || '{}')
  visitSoon(page as '/testPage', args as never)
}

/** Numbers stay text, because most of them are ids; in an object of JSON they are numbers. */
const valueOf = (text: string): unknown => /^(true|false|\{.*\})$/s.test(text) ? JSON.parse(text) : text
