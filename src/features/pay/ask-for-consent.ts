import { locator } from '@/core/locator'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { markPerson } from '@/services/account/presence'
import { ThirdPartyAuthService, type ThirdPartyAuthResult } from './third-party-auth-service'

let questions = 0

/**
 * What the person has agreed to in WeChat or Alipay. Nothing when they have refused, and when another account has taken over meanwhile:
 * it must not get what was meant for the one before. A failure is told in a toast,
 * but not of a question that has been asked again since.
 */
export async function askForConsent(failure: string, ask: (service: ThirdPartyAuthService) => Promise<ThirdPartyAuthResult>) {
  const isSamePerson = markPerson()
  const question = ++questions
  const result = await ask(locator.put(ThirdPartyAuthService))
  if (result.cancelled || !isSamePerson()) return undefined
  if (result.success) return result
  if (question === questions) ToastUtil.error(result.error || failure)
}
