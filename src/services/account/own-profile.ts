import { locator } from '@/core/locator'
import { AuthService } from './auth-service'
import { whileHere } from './presence'

/** The profile of whoever is logged in, for a tap. Right after the login it may not be here yet; the tap fails where it can't be loaded. */
export async function ownProfile() {
  const auth = locator.get(AuthService)
  return auth.userInfo ?? whileHere(auth.fetchUserInfo())
}
