/*
 * Checks the billing labels and the short form of today's exposure, which starts at 100000, cuts
 * off instead of rounding, and leaves text alone that is no whole number.
 */
import { expect, test } from 'vitest'
import { billingLabel, formatTodayExposure } from './project-labels'

test.each([
  [1, 0, '计费:免费'], [2, 0, '计费:置顶卡'], [3, 5, '消耗 5.0 点'], [3, 2.5, '消耗 2.5 点'], [4, 0, '计费:按次'], [0, 5, ''],
])('billing kind %i at %d points reads "%s"', (deductionType, pricePoints, label) => {
  expect(billingLabel({ deductionType, pricePoints })).toBe(label)
})

test.each([['123456', '12w+'], ['100000', '10w+'], ['99999', '99999'], ['1000000.5', '1000000.5'], ['很多', '很多'], ['', '']])(
  'an exposure of "%s" reads "%s"', (text, shown) => expect(formatTodayExposure(text)).toBe(shown))
