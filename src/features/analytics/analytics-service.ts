/*
 * Logs events and passes them on to the platform's analytics. A login is reported as an event
 * first, and then tied to the user id if one is known.
 */
import { AppEnv } from '@/app/app-env'
import { locator } from '@/core/locator'
import { log } from '@/core/utils/log'
import { AuthService } from '@/features/auth/auth-service'
import { platform } from '@/platform'
import type { EventParameters } from '@/platform/analytics'

/** Reports how the app is used. Never fails towards its callers. */
export const AnalyticsService = {
  trackEvent(name: string, parameters?: EventParameters) {
    log(`eventparams == ${name}===`, parameters)
    // An event without parameters goes out with a placeholder one.
    platform.analytics.event(name, parameters ?? { custom: 1 })
  },

  trackLoginSuccess() {
    AnalyticsService.trackEvent('login_success', { app_channel: AppEnv.channelCode })
    const userId = locator.get(AuthService).userInfo?.userId
    if (userId) platform.analytics.profileSignIn(userId)
  },
}
