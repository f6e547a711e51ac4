import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { Stopped } from '@/core/stopped'
import { untilLeft, whileWanted } from '@/core/ui/layers/while-busy'
import { AuthService } from './auth-service'
import { currentIdentity } from './identity'

// Two questions for whatever takes a while. Their answers count from the call: after a login, a change of side or a page
// that the tap itself has led to, the place is marked anew.

/** Before something opens, or a new cost begins: whether the person is still on the page on which they have tapped, or on what `pageOf` takes for it. */
export function markPlace(pageOf = () => stack.page): () => boolean {
  const isSamePerson = markPerson()
  const identity = currentIdentity()
  const page = pageOf()
  return () => isSamePerson() && currentIdentity() === identity && pageOf() === page
}

/** Waits for what a tap has to know before it goes on. Whoever has gone elsewhere by then has `Stopped` it. */
export const whileOnPage = <T>(work: Promise<T>): Promise<T> => stopUnless(markPlace(), untilLeft(work))

/** The same where nothing on the page shows the wait. Who doesn't wait has `Stopped` it, too. */
export const whileHere = <T>(work: Promise<T>): Promise<T> => whileWanted(whileOnPage(work))

/** Before something goes out that the person has confirmed, and goes on without its page: whether it is still theirs. */
export function markPerson(): () => boolean {
  const auth = locator.get(AuthService)
  const { login } = auth
  return () => auth.login === login
}

/** How `work` has ended is told only if the answer is still yes by then. */
export const stopUnless = <T>(isStill: () => boolean, work: Promise<T>): Promise<T> => work.finally(() => { if (!isStill()) throw new Stopped() })
