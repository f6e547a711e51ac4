import type { Stop } from '../stop'

export interface OneClickEvent {
  code: string
  data?: unknown
}

export interface OneClickPage {
  /** A dialog at the bottom, or the whole screen with its four parts at these heights. */
  style: 'dialog' | { offsets: [number, number, number, number] }
  images: { logo: string, checked: string, background: string }
  otherLogin: string
  agreement: { text: string, links: { text: string, url: string }[] }
  consentPrompt: { text: string, button: string }
}

/** The carrier's login with the phone's own number. */
export interface OneClickLogin {
  /** Shows the carrier's page; throws where there is none. */
  start(appKey: string, page: OneClickPage): Promise<void>
  closePage(): Promise<void>
  /** A new listener replaces the old one. */
  onEvent(listener: (event: OneClickEvent) => void): Stop
}
