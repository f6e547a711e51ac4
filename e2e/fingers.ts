import type { Page } from 'playwright-core'

type Touch = 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel'

/** Fingers whose pace is their own, however busy the machine: each step follows the one before within a frame. */
export async function fingersOn(page: Page) {
  const session = await page.context().newCDPSession(page)
  let now = 0
  /** Tells where all fingers are now. */
  const touch = (type: Touch, ...touchPoints: { x: number, y: number }[]) => {
    now = Math.max(now + 0.016, type === 'touchStart' ? Date.now() / 1000 : 0)
    return session.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: now })
  }
  /** Fingers that have come to rest throw nothing on. */
  const rest = () => { now += 0.2 }
  return { touch, rest }
}
