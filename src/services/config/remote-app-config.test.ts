/*
 * Pins down how a reply of the back end is read: which wrong or absent values become null, an
 * empty text or an empty list, and which replies are rejected whole. Each row of the table reads
 * one field of a small object; the later cases cover records in lists, their order, and menus
 * looked up by position.
 */
import { expect, test } from 'vitest'
import { RemoteAppConfig } from './remote-app-config'

/**
 * Taken off its object, which works because fromJson doesn't use this.
 */
const read = RemoteAppConfig.fromJson

test.each<[string, unknown, keyof RemoteAppConfig, unknown]>([
  ['a number as text', { pushFrequency: '30' }, 'pushFrequency', 30],
  ['a fraction', { pushFrequency: 30.5 }, 'pushFrequency', null],
  ['no number', { pushFrequency: 'soon' }, 'pushFrequency', null],
  ['an empty document link wins', { protocols: { privacy_policy: null }, privacyPolicyUrl: 'https://x' }, 'privacyPolicyUrl', ''],
  ['a missing one does not', { protocols: {}, privacyPolicyUrl: 'https://x' }, 'privacyPolicyUrl', 'https://x'],
  ['the activity rule has one place', { activityRule: 'https://x' }, 'activityRule', null],
  ['no rankings', { rankTypes: [] }, 'rankTypes', null],
  ['no payment channels', {}, 'payChannels', []],
  ['payment channels that are no list', { payChannels: {} }, 'payChannels', []],
  ['a text where a truth value belongs', { mustLogin: 'true' }, 'mustLogin', null],
  ['a number where a text belongs', { appVersion: 5 }, 'appVersion', null],
  ['a text where an object belongs', { invite: 'https://x' }, 'invite', null],
  ['a number in an object', { sdks: { onclick: { appKey: 1, appId: 'a' } } }, 'sdks', { onclick: expect.objectContaining({ appKey: null, appId: 'a' }) }],
  ['no withdrawals', {}, 'withdrawConfig', { amountOptions: [] }],
])('%s', (_, json, key, value) => {
  expect(read(json)[key]).toEqual(value)
})

test.each([[[]], [null], ['<h1>Login</h1>']])('%j is no configuration', json => {
  // Single wrong values are tolerated, but a reply that is no object at all must throw, or a login
  // page would pass for a configuration.
  expect(() => read(json)).toThrow(TypeError)
})

test('records inside lists', () => {
  const { payChannels, withdrawConfig } = read({
    payChannels: [{ type: 1, supportAuthWithdraw: 'true', supportPhoneWithdraw: true }],
    withdrawConfig: { amountOptions: [{ id: 'c', sort: 3 }, { id: 'a', sort: '1', amountCent: 50 }, { id: 'b', sort: 2 }] },
  })
  // The text 'true' is not true, so that flag ends up false, while the number 1 is accepted as the
  // text '1'.
  expect(payChannels[0]).toMatchObject({ type: '1', name: '', supportAuthWithdraw: false, supportPhoneWithdraw: true, mchId: null })
  // Ordered by sort, where the text '1' counts as 1: a, b, c. Absent amounts become 0.
  expect(withdrawConfig.amountOptions.map(({ id, amountCent }) => [id, amountCent])).toEqual([['a', 50], ['b', 0], ['c', 0]])
})

test('menus keep what is a list; readers accept that there is none', () => {
  const config = read({
    menus: {
      home_tab: { name: 'no list' },
      detail_ad: [5, { adConfig: { adId: '' } }, { id: 9223372036854775807n, name: 'ad', tagIds: [9223372036854775807n], adConfig: { adId: 'slot', menuId: 3 } }],
    },
  })
  // home_tab held an object instead of a list, so the position was dropped on reading.
  expect(RemoteAppConfig.menuItems(config, 'home_tab')).toEqual([])
  // Even the 5 keeps its place, as a record without values.
  expect(RemoteAppConfig.menuItems(config, 'detail_ad')).toHaveLength(3)
  // The first two entries have no usable adId, so the third is found. Its id is too large to be
  // exact as a number and comes out as text, digit for digit.
  expect(RemoteAppConfig.firstAdMenuItem(config, 'detail_ad')).toMatchObject({
    id: '9223372036854775807', name: 'ad', tagIds: '["9223372036854775807"]', adConfig: { adId: 'slot', menuId: '3' },
  })
  expect(RemoteAppConfig.menuItems(undefined, 'home_tab')).toEqual([])
  expect(RemoteAppConfig.firstAdMenuItem(undefined, 'profile_ad')).toBeUndefined()
})
