import { locator } from '@/core/locator'
import type { Identity } from '@/core/net/session'
import type { Given, PageArgs, PageName } from '@/core/pages'
import { stack, type Layer } from '@/core/stack'
import { AuthService } from './auth-service'
import { ensureLoggedIn } from './ensure-logged-in'
import { currentIdentity } from './identity'
import { switchTo, type SwitchSource } from './identity-switch'

/** Answers whether the person is on this side of the app, after taking them there. */
export const comeTo = async (side: Identity, source?: SwitchSource) => side === currentIdentity() || switchTo(side, source)

/**
 * Opens a page for whoever comes from elsewhere: a link, a push, a banner, a shortcut, a web page.
 * The side that it belongs to opens first, and the login that it needs is asked for.
 */
export async function visit<N extends PageName>(name: N, ...args: Given<PageArgs[N]>): Promise<Layer | undefined> {
  const { side, needsLogin } = stack.routeOf(name)
  if (side && !await comeTo(side)) return undefined
  if (needsLogin && !locator.get(AuthService).isCurrentIdentityLoggedIn && !await ensureLoggedIn()) return undefined
  return stack.open(name, ...args)
}
