import { locator } from '@/core/locator'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { showProfileCompletionSheet } from '@/features/mine/show-profile-completion-sheet'
import { AuthService } from '@/services/account/auth-service'
import { NO_GENDER_LIMIT, type ProjectCard } from '../project-card'

const sexes: Record<number, string> = { 1: '男', 2: '女' }

/** Whether the signed-in user is whom the project looks for. Says why not, and asks first for what is not known of them. */
export async function isQualified({ genderRequirement, ageText, ageMin, ageMax }: ProjectCard): Promise<boolean> {
  const anySex = genderRequirement === NO_GENDER_LIMIT
  if (anySex && !ageText) return true

  const auth = locator.get(AuthService)
  const isComplete = auth.userInfo?.name && auth.userInfo.sex !== null && auth.userInfo.birthDate
  if (!isComplete && !await showProfileCompletionSheet()) return false

  const sex = sexes[auth.userInfo?.sex ?? 0]
  const age = ageFromBirthDate(auth.userInfo?.birthDate)
  const sexFits = anySex || !sex || sex === genderRequirement
  const ageFits = age === undefined || age >= (ageMin ?? 0) && age <= (ageMax ?? Infinity)
  if (!sexFits || !ageFits) ToastUtil.show('您的资质不符合该项目要求')
  return sexFits && ageFits
}

/** Whole years, from "1998-05-21", with or without a time, or "1998.5.21". */
export function ageFromBirthDate(text: string | null | undefined): number | undefined {
  const date = /^(\d{4})-(\d\d)-(\d\d)(?:$|[T ])/.exec(text ?? '') ?? /^(\d+)\.(\d+)\.(\d+)(?:$|\.)/.exec(text ?? '')
  if (!date) return undefined
  const [year, month, day] = date.slice(1).map(Number) as [number, number, number]
  const born = new Date(year, month - 1, day)
  const today = new Date()
  const birthday = new Date(today.getFullYear(), born.getMonth(), born.getDate())
  return today.getFullYear() - born.getFullYear() - Number(today < birthday)
}
