/*
 * Logs each event and hands it to the platform's analytics. A successful login is an event with
 * the channel code, followed by a profile sign-in.
 */
import { locator } from '@/core/locator'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import type { EventParameters } from '@/platform/sdks/analytics'
import { AuthService } from '../account/auth-service'
import { AppEnv } from '../config/app-env'

/** Reports how the app is used. Never fails towards its callers. */
export const AnalyticsService = {
  trackEvent(name: string, parameters?: EventParameters) {
    log(`eventparams == ${name}===`, parameters)
    platform.analytics.event(name, parameters ?? { custom: 1 })
  },

  trackLoginSuccess() {
    AnalyticsService.trackEvent('login_success', { app_channel: AppEnv.channelCode })
    // The profile may not be loaded yet; then the event goes out without the sign-in.
    const userId = locator.get(AuthService).userInfo?.userId
    if (userId) platform.analytics.profileSignIn(userId)
  },
}
