import { showAbove } from '../above-app'
import { tellLifecycle } from '../phone/app-host'
import OtherApp, { type Visit } from './OtherApp.vue'

/** Shows what another app asks, while this one waits in the background. Who just walks away gives no answer. */
export async function visitOtherApp<A extends string>(visit: Visit<A>): Promise<A | undefined> {
  tellLifecycle('paused')
  const choice = await showAbove<A>(OtherApp, { visit }).answer
  tellLifecycle('resumed')
  return choice
}
