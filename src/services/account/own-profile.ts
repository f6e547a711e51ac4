import { locator } from '@/core/locator'
import { Stopped } from '@/core/stopped'
import { whileWanted } from '@/core/ui/layers/while-busy'
import { AuthService } from './auth-service'
import { markPlace } from './presence'

/** The profile of whoever is logged in, for a tap. Right after the login it may not be here yet; the tap ends where it can't be had, or comes when the person has left. */
export async function ownProfile() {
  const auth = locator.get(AuthService)
  if (auth.userInfo) return auth.userInfo
  const isStillHere = markPlace()
  const profile = await whileWanted(auth.fetchUserInfo())
  if (!isStillHere()) throw new Stopped()
  return profile
}
