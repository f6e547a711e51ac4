import { h, type Component } from 'vue'
import { currentBanner } from '@/core/ui/notes/current-banner'
import { updatePrompt } from '@/features/updates/offer-update'

/** For how long each kind shows, and how long the screen stays free after it when a project waits; in ms. */
const times = {
  message: { lasts: 3000, gap: 300 },
  project: { lasts: 6000, gap: 400 },
  notice: { lasts: 5000, gap: 400 },
}
const MOST_NOTICES = 3

interface Banner {
  kind: keyof typeof times
  id: string
  /** Whose message it shows. */
  sender?: string
  view: Component
  props: Record<string, unknown>
  onShow?(): void
  onTap(): void
}

/** Decides which banner is on screen, one at a time: a message at once, then the recommended projects, then the notices. */
export class BannerSchedule {
  private showing?: Banner
  private projects: Banner[] = []
  private notices: Banner[] = []
  private gap?: ReturnType<typeof setTimeout>

  /** Takes a project or notice, which waits for its turn. Answers false when it shows or waits already. */
  offer(banner: Banner): boolean {
    const known = [this.showing, ...this.projects, ...this.notices]
    const isNew = !known.some(other => other?.kind === banner.kind && other.id === banner.id)
    if (isNew && banner.kind === 'project') this.projects.push(banner)
    else if (isNew) this.notices = [...this.notices, banner].slice(-MOST_NOTICES)
    this.next()
    return isNew
  }

  /** Shows a message at once. A notice that has to go for it comes again, a project doesn't. */
  interrupt(banner: Banner) {
    if (this.showing?.kind === 'notice') this.notices = [this.showing, ...this.notices].slice(-MOST_NOTICES)
    this.show(banner)
  }

  /** Takes away the banners of a sender whose messages are being read. */
  withdraw(sender: string) {
    if (!this.showing || this.showing.sender !== sender) return
    currentBanner.value = undefined
    this.leave(times.message.gap)
  }

  clear() {
    this.projects = []
    this.notices = []
    this.showing = undefined
    this.endGap()
    currentBanner.value = undefined
  }

  private next() {
    if (this.showing || this.gap || updatePrompt.shown) return
    const banner = this.projects.shift() ?? this.notices.shift()
    if (banner) this.show(banner)
  }

  private show(banner: Banner) {
    this.endGap()
    this.showing = banner
    const { lasts, gap } = times[banner.kind]
    const view = h(banner.view, {
      ...banner.props, key: Symbol(), lasts,
      onTap: () => {
        this.showing = undefined                           // while it leaves, no message sends it back
        if (banner.kind === 'project') this.projects = []
        banner.onTap()
      },
      onDismiss: () => {
        if (currentBanner.value !== view) return           // another one has taken its place
        currentBanner.value = undefined
        if (this.showing || banner.kind !== 'project') this.leave(gap)       // whoever has chosen a project is left alone for now
      },
    })
    currentBanner.value = view
    banner.onShow?.()
  }

  private leave(gap: number) {
    this.showing = undefined
    if (!this.projects.length) return this.next()
    this.gap = setTimeout(() => {
      this.endGap()
      this.next()
    }, gap)
  }

  private endGap() {
    clearTimeout(this.gap)
    this.gap = undefined
  }
}
