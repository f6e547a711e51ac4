import { locator } from '@/core/locator'
import { whileWanted } from '@/core/ui/layers/while-busy'
import { AuthService } from './auth-service'

/** The profile of whoever is logged in. Right after the login it may not be here yet. */
export async function ownProfile() {
  const auth = locator.get(AuthService)
  if (!auth.userInfo) await whileWanted(auth.fetchUserInfo().catch(() => false))
  return auth.userInfo
}
