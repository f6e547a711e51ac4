/*
 * Checks how message banners are held back, replayed and taken away, with the real service in a
 * started app. The tests share one beginning, three messages held during a pause, and read the
 * outcome from `currentBanner`. That value is shared by the whole module graph, so it is emptied
 * after each test.
 */
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { currentBanner } from '@/core/ui/current-banner'
import { startApp, stopServers } from '@/testing/start-app'
import { InAppBannerService } from './in-app-banner-service'

afterAll(stopServers)
afterEach(() => {
  vi.useRealTimers()
  currentBanner.value = undefined
})

/** Three messages have come while an application was being sent. */
async function holdBack() {
  const app = await startApp()
  const auth = await app.signIn()
  const banners = locator.put(InAppBannerService)
  banners.pause()
  banners._showMessageBanner({ sender: 'mch_1', nickName: '甲', text: '在吗' })
  banners._showMessageBanner({ sender: 'mch_2', nickName: '乙', text: '你好' })
  banners._showMessageBanner({ text: '系统' })
  // Faked only now, so that starting the app and signing in run on the real clock; from here the
  // 400 ms gap passes only when a test advances it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  return { auth, banners }
}
const shown = () => currentBanner.value?.props!.title as string | undefined

test.each([
  ['of the publisher whose chat opens', 'mch_1', ['乙', '未知用户', '未知用户']],
  ['without a sender, after a failed application', '', ['甲', '乙', '乙']],
])('what was held back comes one after the other, but nothing %s', async (_, except, expected) => {
  const { banners } = await holdBack()
  expect(shown()).toBeUndefined()
  banners.resumeExcept(except)
  const seen = [shown()]
  vi.advanceTimersByTime(399)
  expect(shown()).toBe(seen[0])
  // The 1 ms completes the first gap of 400 and brings the second message; after the next 400
  // nothing is left, so the same title is seen twice.
  for (const ms of [1, 400]) {
    vi.advanceTimersByTime(ms)
    seen.push(shown())
  }
  expect(seen).toEqual(expected)
})

test('who signs out sees no more of the old messages, and the next account starts afresh', async () => {
  const { auth, banners } = await holdBack()
  banners.resumeExcept('')
  banners.pause()
  vi.useRealTimers()
  await auth.logout()
  expect(shown()).toBeUndefined()
  // Signing out has ended the pause too, so this shows at once, titled by its sender for want of a
  // nickname.
  banners._showMessageBanner({ sender: 'mch_3', text: '新' })
  banners.resumeExcept('')
  expect(shown()).toBe('mch_3')
})

test('a banner that has been replaced takes only itself away', async () => {
  const { banners } = await holdBack()
  banners.resumeExcept('')
  const first = currentBanner.value!
  vi.advanceTimersByTime(400)
  first.props!.onDismiss()
  expect(shown()).toBe('乙')
  currentBanner.value!.props!.onDismiss()
  expect(shown()).toBeUndefined()
})
