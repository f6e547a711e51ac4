/*
 * Sets up storage, environment, network clients and the long-lived services before any page needs
 * them. Storage and environment are awaited first; the rest follows without waiting.
 */
import { watch } from 'vue'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { StorageUtil } from '@/core/storage/storage-util'
import { lazily } from '@/core/utils/lazily'
import { AuthService } from '@/services/account/auth-service'
import { drawLoginWith } from '@/services/account/ensure-logged-in'
import { AppEnv } from '@/services/config/app-env'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { hasConsented } from '@/services/consent'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { settings } from '@/settings'

const loadReporter = lazily(() => import('@/services/analytics/attribution-reporter'))
const loadLogin = lazily(() => import('@/features/auth/login/login-controller'))
const reportActivation = async () => (await loadReporter()).AttributionReporter.reportActivation()

/** Everything that pages rely on, in the order in which one needs the other. */
export async function startServices() {
  await StorageUtil.init()
  await AppEnv.init()

  // A function, because `AuthService` is put only further down: each client looks it up when it
  // needs the session.
  const session = () => locator.find(AuthService)
  ApiClient.user.init(settings.userApi, AppEnv, session)
  ApiClient.merchant.init(settings.merchantApi, AppEnv, session)
  ApiClient.activity.init(settings.activityApi, AppEnv, session)

  const { deletion } = locator.put(AuthService)
  drawLoginWith(loadLogin)
  const config = locator.put(DeviceConfigService)
  locator.put(ZoChatService)
  // Without `immediate`, a watcher reacts only to a later change, so both are set before
  // `config.start()`.
  watch(() => config.config, reportActivation, { once: true })
  watch(() => config.config, deletion.settle, { once: true })

  // Without consent nothing is fetched yet; the splash page calls `start` once the user accepts.
  if (hasConsented()) config.start()
}
