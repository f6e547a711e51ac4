import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { lazily } from '@/core/utils/lazily'
import { log } from '@/core/utils/log'
import { whenIdle } from '@/platform/later'
import { AuthService } from '@/services/account/auth-service'
import { fetchApplyStatus } from './application'

const loadPaidFees = lazily(() => import('@/features/pay/fee/paid-fees'))
const APPLIED = 1

const isLookedAt = (projectId: string) => stack.route === '/job/detail' && String(stack.page!.args.jobId) === projectId

/** Leads to the projects whose fee has arrived while the app was gone. Only a tap applies. */
export async function offerPaidApplications() {
  const auth = locator.get(AuthService)
  const { login } = auth
  if (!auth.isLoggedIn) return
  await whenIdle()
  try {
    const { takePaidFees } = await loadPaidFees()
    const isOpen = async (id: string) => auth.login === login && (await fetchApplyStatus(id)).get('status') !== APPLIED && !isLookedAt(id)
    for await (const { projectId, title } of takePaidFees(isOpen)) {
      if (await showConfirmDialog('报名费已支付', `“${title}”的报名费已到账，您还没有报名`, '去报名', { cancelText: '稍后再说' })) {
        await stack.open('/job/detail', { jobId: projectId, source: '', source_name: '' }).result
      }
    }
  } catch (error) {
    log('[Apply] paid fees:', error)
  }
}
