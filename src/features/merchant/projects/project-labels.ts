import { asInt } from '@/core/net/json-object'
import type { MerchantProject } from '../records/merchant-project'

type Billing = Pick<MerchantProject, 'deductionType' | 'pricePoints'>

/** What an application costs the publisher. */
export function billingLabel({ deductionType, pricePoints }: Billing) {
  if (deductionType === 3) return pricePoints === null ? '' : `消耗 ${pointsText(pricePoints)} 点`
  return { 1: '计费:免费', 2: '计费:置顶卡', 4: '计费:按次' }[deductionType] ?? ''
}

/** Points always show a decimal place, as in "5.0". */
export const pointsText = (points: number) => Number.isInteger(points) ? points.toFixed(1) : String(points)

const MANY = 99_999
const WAN = 10_000

/** How often a project has been shown today: "12w+" for 123456. */
export function formatTodayExposure(text: string) {
  const count = asInt(text) ?? 0
  return count > MANY ? `${Math.trunc(count / WAN)}w+` : text
}
