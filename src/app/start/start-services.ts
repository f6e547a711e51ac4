import { watch } from 'vue'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { StorageUtil } from '@/core/storage/storage-util'
import { lazily } from '@/core/utils/lazily'
import { ZoChatService } from '@/features/im/zo-chat-service'
import { AuthService } from '@/services/account/auth-service'
import { AppEnv } from '@/services/config/app-env'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { hasConsented } from '@/services/consent'
import { settings } from '@/settings'

const loadReporter = lazily(() => import('@/services/analytics/attribution-reporter'))
const reportActivation = async () => (await loadReporter()).AttributionReporter.reportActivation()

/** Everything that pages rely on, in the order in which one needs the other. */
export async function startServices() {
  await StorageUtil.init()
  await AppEnv.init()

  const session = () => locator.find(AuthService)
  ApiClient.user.init(settings.userApi, AppEnv, session)
  ApiClient.merchant.init(settings.merchantApi, AppEnv, session)
  ApiClient.activity.init(settings.activityApi, AppEnv, session)

  locator.put(AuthService)
  const config = locator.put(DeviceConfigService)
  locator.put(ZoChatService)
  watch(() => config.config, reportActivation, { once: true })

  if (hasConsented()) config.start()
}
