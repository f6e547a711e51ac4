import { locator } from '@/core/locator'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { lazily } from '@/core/utils/lazily'
import { log } from '@/core/utils/log'
import { within } from '@/core/utils/within'
import { AuthService } from '@/services/account/auth-service'
import type { LoginController } from './login/login-controller'

const GATE_LIMIT = 180_000
const loadLogin = lazily(() => import('./login/login-controller'))
let gateOpen = false

interface Wishes {
  /** Stands in the phone field already. */
  phone?: string
  /** Asks also a user who is signed in, to add another account. */
  force?: boolean
}

/** Answers whether the user is signed in, after asking for a login where it takes one. While one caller asks, others get false. */
export async function ensureLoggedIn({ phone, force = false }: Wishes = {}): Promise<boolean> {
  if (!force && locator.get(AuthService).isLoggedIn) return true
  if (gateOpen) return false
  gateOpen = true
  let controller: LoginController | undefined
  try {
    const { prepareLoginController, useDialogLoginStyle } = await whileBusy(loadLogin())
    controller = prepareLoginController(phone)
    return await within(GATE_LIMIT, controller.oneKeyLogin(useDialogLoginStyle()))
  } catch (error) {
    log('[Login] gate:', error)
    if (controller) controller.giveUp()
    else ToastUtil.show('网络异常，请稍后重试')     // the login's code could not be fetched
    return false
  } finally {
    gateOpen = false
  }
}
