import { platform } from '@/platform'

/** Opens another app by its address, as in "weixin://". A phone without that app stays where it is. */
export async function openApp(url: string) {
  try {
    if (await platform.launcher.canOpen(url)) await platform.launcher.openExternal(url)
  } catch {
    // Whoever asks has done their part already.
  }
}
