/** Other apps of the phone. */
export interface Launcher {
  canOpen(url: string): Promise<boolean>
  /** Throws when nothing on the phone opens it, or when the scheme is not one that may leave the app. */
  openExternal(url: string): Promise<void>
  copyText(text: string): Promise<void>
}

const MAY_LEAVE = ['https:', 'http:', 'tel:', 'weixin:', 'mqq:', 'alipays:']

export const browserLauncher: Launcher = {
  async canOpen(url) {
    return URL.canParse(url) && MAY_LEAVE.includes(new URL(url).protocol)
  },
  async openExternal(url) {
    if (!await this.canOpen(url)) throw new Error('no app opens this address')
    window.open(url, '_blank', 'noopener')
  },
  async copyText(text) {
    await navigator.clipboard.writeText(text)
  },
}
