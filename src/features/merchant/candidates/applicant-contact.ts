import { stack } from '@/core/stack'
import { fetchCode } from '@/core/ui/layers/fetch-code'
import { lazily } from '@/core/utils/lazily'
import { log } from '@/core/utils/log'
import { whileHere } from '@/services/account/presence'
import { explainRestriction, payForReach } from '../cards/offer-card'
import type { Applicant } from '../records/applicant'
import { fetchMediaVisible } from '../records/media-visibility'

const loadSheet = lazily(() => import('./ContactSheet.vue'))

export const hasContact = ({ appUserPhone, wechat, qq, qrcode }: Applicant) => Boolean(appUserPhone || wechat || qq || qrcode)

/** Shows how to reach an applicant. With `checked`, merchants who have not paid for it can't use what they see, and read so at once where nothing can be seen. */
export async function showContact(applicant: Applicant, checked = false) {
  const isOpen = !checked || await mayContact(applicant)
  if (!isOpen && !hasContact(applicant)) {
    if (await explainRestriction()) await payForReach()
    return
  }
  const code = await fetchCode(loadSheet())
  if (code) stack.show('sheet', code.default, { applicant, checked, isOpen })
}

/** Whoever can't be asked about counts as paid for. */
export async function mayContact({ id }: Applicant): Promise<boolean> {
  if (!id) return true
  const { videoVisible } = await whileHere(fetchMediaVisible(id).catch((error: unknown) => {
    log('[Candidates] fetchMediaVisible error:', error)
    return { videoVisible: true }
  }))
  return videoVisible
}
