/*
 * Offers the projects whose fee has been paid but which were never applied to, one dialog for each
 * fee offered. The main page's controller has a watch run the offer, and the offer's answer is
 * false when there is no use in going on. The code for paid fees loads only when the app is idle.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { stack, type Layer } from '@/core/stack'
import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { lazily } from '@/core/utils/lazily'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { truncateWithEllipsis } from '@/core/utils/truncate-with-ellipsis'
import { FeeWatch } from '@/features/pay/fee/fee-watch'
import { whenIdle } from '@/platform/later'
import { AuthService } from '@/services/account/auth-service'
import { markPerson } from '@/services/account/presence'
import { fetchApplyStatus, isUnderWay } from './application'

const loadPaidFees = lazily(() => import('@/features/pay/fee/paid-fees'))
const APPLIED = 1

/**
 * Leads from the user's main page to the projects whose fee has arrived while nobody waited for it. Only a tap applies.
 * Answers whether another fee may still come.
 */
export const offerPaidApplications = shareRunning(async (): Promise<boolean> => {
  const { top } = stack
  const isSamePerson = markPerson()
  if (!locator.get(AuthService).isLoggedIn || top?.name !== '/main') return false
  await whenIdle()
  try {
    const { offerPaidFees } = await loadPaidFees()
    // The running application is ruled out first, which saves a request. Layer and person are
    // compared after the fetch, since both can change while it runs.
    const isOpen = async (id: string) => !isUnderWay(id) && (await fetchApplyStatus(id)).get('status') !== APPLIED && stack.top === top && isSamePerson()
    return await offerPaidFees(isOpen, async ({ projectId, title }) => {
      if (await showConfirmDialog('报名费已支付', `“${truncateWithEllipsis(title)}”的报名费已到账，您还没有报名`, '去报名', { cancelText: '稍后再说' })) {
        // Waits until the project's page has closed, so the offer is not finished while the person
        // is still looking at it.
        await stack.open('/job/detail', { jobId: projectId, source: '', source_name: '' }).result
      }
    })
  } catch (error) {
    log('[Apply] paid fees:', error)
    // A failure answers the same as a guest or another page does: no further fee is expected.
    return false
  }
})

/** A part of the main page. */
export class PaidApplications extends Controller {
  override onInit(_: unknown, layer: Layer) {
    this.part(new FeeWatch(layer, offerPaidApplications))
  }
}
