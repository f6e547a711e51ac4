import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { ensureLoggedIn } from '@/features/auth/ensure-logged-in'
import { AuthService } from '@/services/account/auth-service'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { TaskCenterService } from '../rewards/task-center-service'

/** Which of the two homes the wallet was opened from, for the statistics. */
const sources = {
  activity: { source: 'activity', source_name: '活动我的钱包' },
  task_center: { source: 'task_center', source_name: '赚零花我的钱包' },
}
export type WalletSource = keyof typeof sources

/** Opens the wallet's web page, on which coins can be spent. */
export async function openCoinWallet(url: string, from: WalletSource) {
  if (!locator.get(AuthService).isLoggedIn) return void ensureLoggedIn()
  AnalyticsService.trackEvent('wallet_click', sources[from])
  await stack.open('/jsBridgeWebView', { url, title: '我的钱包' }).result
  await locator.put(TaskCenterService).refreshAll()
}
