/*
 * Answers what a web page asks about the account, the device and the steps, and does small jobs
 * such as copying. Who is signed in depends on the current identity, which picks the profile and
 * the token. Failures that a page should read go out through `refuse`, which throws; the other
 * answers are plain objects.
 */
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { readJson } from '@/core/net/json'
import { isObject } from '@/core/net/json-object'
import { StorageUtil } from '@/core/storage/storage-util'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { StepService } from '@/features/activity/step-service'
import { platform } from '@/platform'
import { AuthService } from '@/services/account/auth-service'
import { currentIdentity, sides } from '@/services/account/identity'
import { AppEnv } from '@/services/config/app-env'
import { getVenderAid } from '@/services/device/device-ids'
import { refuse, type Command } from './command'

/** A function of the page by its global name; dots lead into objects. */
const PLAIN_NAME = /^[A-Za-z_$][\w$]*(\.[A-Za-z_$][\w$]*)*$/

/** The signed-in account, the device and what it measures. */
export const accountCommands = {
  async getUserInfo() {
    const auth = locator.get(AuthService)
    const identity = currentIdentity()
    const { userId, nickname, avatar } = identity === 'merchant' ? await merchantProfile() : auth.userInfo ?? {}
    // Missing values become empty text, and numbers become text, so a page gets the same kind for
    // each field.
    const text = (value: unknown) => String(value ?? '')
    return { userId: text(userId), nickname: text(nickname), avatar: text(avatar), token: auth.token(identity) ?? '', identity }
  },

  async refreshToken() {
    try {
      return { token: await locator.get(AuthService).refresh(currentIdentity()) }
    } catch {
      // The page gets this fixed text whatever went wrong in the refresh.
      refuse('refresh failed')
    }
  },

  /** Leads a guest back to the app's own pages, where the login is. */
  triggerLogin(_params, page) {
    page.leave()
  },

  getDeviceInfo: async () => ({
    packageName: AppEnv.packageName,
    channelCode: AppEnv.channelCode,
    platform: 'ANDROID',
    appVersion: AppEnv.headerVersion,
    deviceId: await getVenderAid(),
    userAgent: AppEnv.userAgent,
  }),

  getAppTheme: () => ({
    primaryColor: getComputedStyle(document.documentElement).getPropertyValue('--primary').trim().slice(1).toUpperCase(),
  }),

  async copy(params) {
    // An empty text is refused before the clipboard is touched, and the message comes only once
    // the copying is done.
    await platform.launcher.copyText(params.require('text', 'text is empty'))
    ToastUtil.success('已复制')
  },

  getStepCount: async () => ({ steps: await StepService.getTodaySteps() }),

  async requestStepPermission(params, page) {
    const callback = params.require('callback')
    const { authorized, permanentlyDenied } = await StepService.requestPermission()
    // The name becomes part of a script, so nothing but a dotted name may go in: "app.onSteps" is
    // called, "f(1)" is not. The answer below is returned either way.
    if (PLAIN_NAME.test(callback)) {
      page.evaluate(`${callback}({ authorized: ${authorized}, permanentlyDenied: ${permanentlyDenied} })`)
    }
    return { authorized, permanentlyDenied }
  },
} satisfies Record<string, Command>

/** The merchant's Mine tab stores the profile, and may not have been open yet. */
async function merchantProfile(): Promise<Record<string, unknown>> {
  // The stored profile comes first; if it can't be read the back end is asked, and if that fails
  // too the profile is empty.
  const info = await readJson(StorageUtil.getString(sides.merchant.stored.userInfo) ?? '')
    .catch(() => ApiClient.merchant.get('/merchant/auth/userinfo'))
    .catch(() => undefined)
  // The fields of `extra` move up one level. userId is set last, so the outer one wins over one
  // inside `extra`: {userId: 7, extra: {userId: 1, nickname: "A"}} gives 7 and "A".
  return isObject(info) ? { ...isObject(info.extra) && info.extra, userId: info.userId } : {}
}
