/*
 * Feeds raw JSON to `readBountyTask` and compares just the fields that a row names.
 */
import { expect, test } from 'vitest'
import { readBountyTask } from './bounty-task'

// A missing quantity drops its part of `stats`, but 0 is still shown as 剩余数：0. A null price
// becomes '0', and an empty category gives no tag.
test.each([
  [{ name: '打字', unitPrice: null }, { title: '打字', price: '0', stats: '', tags: [], isTop: false }],
  [{ name: 'a', title: 'b', unitPrice: '1.50', settledQuantity: 12, surplusQuantity: 3 }, { title: 'b', price: '1.50', stats: '12人已赚 ｜ 剩余数：3' }],
  [{ surplusQuantity: 0 }, { stats: '剩余数：0' }],
  [{ settledQuantity: 5 }, { stats: '5人已赚' }],
  [{ categoryName: '打字', quickAudit: 1, hasSecurityDeposit: 1, hasTop: 1 }, { tags: ['打字', '极速快审', '保证金'], isTop: true }],
  [{ categoryName: '', quickAudit: 0, hasSecurityDeposit: 1, hasTop: 0 }, { tags: ['保证金'], isTop: false }],
])('the task %j shows %j', (json, shown) => {
  expect(readBountyTask(json)).toMatchObject(shown)
})
