/*
 * Feeds two readers of back-end replies with values of mixed kinds and checks what the app makes
 * of them.
 */
import { expect, test } from 'vitest'
import { readAppUpdateInfo } from '@/features/updates/read-app-update-info'
import { readMerchantInfo } from './merchant-settings'

// Only a real `true` counts: `forceUpdate: 'true'` gives 1 instead of 2, and `hasUpdate: 1` gives
// 0.
test.each([
  [{ hasUpdate: true, showDialog: true, forceUpdate: true }, 2],
  [{ hasUpdate: true, showDialog: true, forceUpdate: 'true' }, 1],
  [{ hasUpdate: true, showDialog: false, forceUpdate: true }, 0],
  [{ hasUpdate: 1, showDialog: true }, 0],
])('the version check %o leads to popUp %i', (reply, popUp) => {
  expect(readAppUpdateInfo({ latestVersion: '2.0', ...reply })).toMatchObject({ popUp, versionCode: '2.0' })
})

// 'many' is no integer and falls back to 0. The first issue drops out for its empty description.
test('the merchant info takes numbers as texts, and issues that are complete', () => {
  const info = readMerchantInfo({
    applyGuideType: '1', canSetTagCount: 'many', authChargeSwitch: 0,
    projectReleaseIssues: { description: '', value: 'a' }, projectReviewIssues: { description: 'b', value: 12 },
  })
  expect(info).toMatchObject({ applyGuideType: 1, canSetTagCount: 0, authChargeSwitch: 0, customerServiceIssues: [{ value: '12' }] })
})
