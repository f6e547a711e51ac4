/*
 * Opens the wallet over the current page and loads the task center anew once it has closed, since
 * coins may have been spent there.
 */
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { AuthService } from '@/services/account/auth-service'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { TaskCenterService, type CoinHome } from '../rewards/task-center-service'

const sourceNames: Record<CoinHome, string> = { activity: '活动我的钱包', task_center: '赚零花我的钱包' }

/** Opens the wallet's web page, on which coins can be spent. */
export async function openCoinWallet(url: string, source: CoinHome) {
  // A guest is only asked to log in: the call ends here, and the wallet takes another tap.
  if (!locator.get(AuthService).isLoggedIn) return void ensureLoggedIn()
  AnalyticsService.trackEvent('wallet_click', { source, source_name: sourceNames[source] })
  await stack.open('/jsBridgeWebView', { url, title: '我的钱包' }).result
  await locator.put(TaskCenterService).refreshAll()
}
