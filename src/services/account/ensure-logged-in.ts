import { locator } from '@/core/locator'
import { messageOf } from '@/core/net/api-exception'
import { untilLeft, whileWanted } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { within } from '@/core/utils/within'
import { AuthService } from './auth-service'

/** One login, from the question until the person is signed in or has left it. */
interface Login {
  oneKeyLogin(isDialog: boolean): Promise<boolean>
  openPhoneLogin(isDialog: boolean): Promise<boolean>
  /** Another page has come to lie over it, as from a link. */
  readonly isCovered: boolean
  giveUp(): void
}

/** The login as a feature draws it. */
interface LoginCode {
  prepareLoginController(phone?: string): Login
  useDialogLoginStyle(): boolean
}

const GATE_LIMIT = 180_000
let loadLogin: () => Promise<LoginCode>
let gate: { login?: Login } | undefined

/** Start-up hands in what draws the login: services know no feature. */
export const drawLoginWith = (load: typeof loadLogin) => { loadLogin = load }

interface Wishes {
  /** Stands in the phone field already. The carrier's login, which knows only the SIM card's number, is not offered then. */
  phone?: string
  /** Asks also a user who is signed in, to add another account. */
  force?: boolean
}

/** Answers whether the user is signed in, after asking for a login where it takes one. While one caller asks, others get false, unless nobody can see that. */
export async function ensureLoggedIn({ phone, force = false }: Wishes = {}): Promise<boolean> {
  if (!force && locator.get(AuthService).isLoggedIn) return true
  if (gate && !gate.login?.isCovered) return false
  gate?.login?.giveUp()
  const mine: typeof gate = gate = {}
  try {
    const { prepareLoginController, useDialogLoginStyle } = await whileWanted(untilLeft(loadLogin()))
    const login = mine.login = prepareLoginController(phone)
    const logIn = phone ? login.openPhoneLogin : login.oneKeyLogin
    return await within(GATE_LIMIT, logIn(useDialogLoginStyle()))
  } catch (error) {
    log('[Login] gate:', error)
    if (mine.login) mine.login.giveUp()
    else ToastUtil.show(messageOf(error, '网络异常，请稍后重试'))     // the login's code could not be fetched
    return false
  } finally {
    if (gate === mine) gate = undefined
  }
}
