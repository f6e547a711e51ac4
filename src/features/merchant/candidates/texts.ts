/*
 * Words an applicant's sex and age and the cost of their application; what is unknown gives an
 * empty text or, for an age of 0, `false`.
 */
import type { Applicant } from '../records/applicant'

const sexes = ['', '男', '女']
export const sexText = (sex: number) => sexes[sex] ?? ''

export const ageAndSex = ({ appUserAge: age, appUserSex }: Pick<Applicant, 'appUserAge' | 'appUserSex'>) => {
  const sex = sexText(appUserSex)
  return [age > 0 && `年龄：${age}`, sex && `性别：${sex}`]
}

/** What an application has cost the merchant. */
export function applyModeText({ deductionType, applyPrice }: Pick<Applicant, 'deductionType' | 'applyPrice'>): string {
  const price = `模式: 消耗 ${applyPrice} 点`
  if (deductionType === null) return applyPrice ? price : ''
  // The type is the index: 3 gives the price, 0 or 5 nothing.
  return ['', '模式: 免费项目', '模式: 置顶卡', price, '模式: 按次'][deductionType] ?? ''
}
