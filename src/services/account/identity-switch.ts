import { locator } from '@/core/locator'
import { messageOf } from '@/core/net/api-exception'
import { isObject } from '@/core/net/json-object'
import type { Identity } from '@/core/net/session'
import { stack } from '@/core/stack'
import { Stopped } from '@/core/stopped'
import { mayLeaveForms } from '@/core/ui/forms/guard-form'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { AuthService } from './auth-service'
import { ensureLoggedIn } from './ensure-logged-in'
import { CURRENT_IDENTITY, otherIdentity, sides } from './identity'
import { LoginToken } from './user-info'

/** Where a person asked for the switch, as the analytics know it. */
export interface SwitchSource {
  source: string
  source_name: string
}

let running: { to: Identity, outcome: Promise<boolean> } | undefined

/** Opens the merchant side, for a guest after a login. Answers whether it is open; the user has been told otherwise. */
export const switchToMerchant = (source?: SwitchSource) => switchTo('merchant', source)

/** Returns to the user side; answers like `switchToMerchant`. */
export const switchToUser = (source?: SwitchSource) => switchTo('user', source)

/** One switch at a time: a second tap shares its outcome, and the way back has to wait for its end. The login comes before, as a link can cover it for long. */
export async function switchTo(to: Identity, source?: SwitchSource): Promise<boolean> {
  if (running) return running.to === to && running.outcome
  if (source) AnalyticsService.trackEvent('role_switch', { direction: `to_${to}`, ...source })
  if (to === 'merchant' && !locator.get(AuthService).isLoggedIn && !await ensureLoggedIn()) return false
  running ??= { to, outcome: change(to) }
  try {
    return await running.outcome
  } finally {
    running = undefined
  }
}

async function change(to: Identity): Promise<boolean> {
  const auth = locator.get(AuthService)
  const { login } = auth
  try {
    const token = await whileBusy(fetchToken(to))
    if (!await mayLeaveForms()) return false             // only now, because all pages close in a moment
    await auth.keepTokens(login, to, token, { [CURRENT_IDENTITY]: to })
  } catch (error) {
    log(`[Auth] switch to ${to} error:`, error)
    ToastUtil.show(messageOf(error, '切换失败，请重试'))
    return false
  }
  if (auth.login !== login) return false
  if (to === 'user') auth.fetchUserInfo().catch(() => {})          // the stored profile serves as well
  auth.identityChanged.emit(to)
  stack.replaceAll(to === 'merchant' ? '/merchant/main' : '/main')
  return true
}

/** The side in use asks its back end for a one-time code, for which the other side's back end gives tokens. */
async function fetchToken(to: Identity): Promise<LoginToken> {
  const from = sides[otherIdentity(to)]
  const { client, root } = sides[to]
  const safe = await from.client.post(`${from.root}/auth/generate-switch-code`)
  if (!isObject(safe) || typeof safe.phone !== 'string' || typeof safe.code !== 'string') throw new Stopped('获取安全码失败')

  const reply = await client.post(`${root}/auth/login-switch`, { query: { phone: safe.phone, code: safe.code }, needAuth: false })
  const token = isObject(reply) && LoginToken.fromJson(reply)
  if (!token || !token.accessToken) throw new Stopped('切换失败')
  return token
}
