/*
 * Compares the user's sex and age with a project's limits, and lets them complete their profile
 * first if something is missing.
 */
import { locator } from '@/core/locator'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { showProfileCompletionSheet } from '@/features/profile/show-profile-completion-sheet'
import { ageFromBirthDate } from '@/services/account/age-from-birth-date'
import { AuthService } from '@/services/account/auth-service'
import { ownProfile } from '@/services/account/own-profile'
import { NO_GENDER_LIMIT, type ProjectCard } from '@/services/project-card'

const sexes: Record<number, string> = { 1: '男', 2: '女' }

/** Whether the signed-in user is whom the project looks for. Says why not, and asks first for what is not known of them. */
export async function isQualified({ genderRequirement, ageText, ageMin, ageMax }: ProjectCard): Promise<boolean> {
  const anySex = genderRequirement === NO_GENDER_LIMIT
  // Without limits the profile is not even fetched, so nobody is asked for details that do not
  // matter.
  if (anySex && !ageText) return true

  const auth = locator.get(AuthService)
  const profile = await ownProfile()
  const isComplete = profile.name && profile.sex !== null && profile.birthDate
  if (!isComplete && !await showProfileCompletionSheet()) return false

  // Read after the sheet, not from the profile fetched before it.
  const sex = sexes[auth.userInfo?.sex ?? 0]
  const age = ageFromBirthDate(auth.userInfo?.birthDate)
  // What is still unknown does not exclude anybody. Both age limits are inclusive: with 18 to 30,
  // ages 18 and 30 fit and 31 does not.
  const sexFits = anySex || !sex || sex === genderRequirement
  const ageFits = age === undefined || age >= (ageMin ?? 0) && age <= (ageMax ?? Infinity)
  if (!sexFits || !ageFits) ToastUtil.show('您的资质不符合该项目要求')
  return sexFits && ageFits
}
