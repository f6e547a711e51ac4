/*
 * Checks, against the shipped data and the module-wide stack and toast, how regions compare, that
 * the lists hold no doubles, and that a code that fails or is left behind ends as undefined.
 */
import { expect, test } from 'vitest'
import emojis from '@/assets/data/emojis.json'
import { stack } from '@/core/stack'
import { loadRegionProvinces } from './forms/region-picker'
import { RegionSelection } from './forms/region-selection'
import { fetchCode } from './layers/fetch-code'
import { currentToast } from './notes/toast-util'

test('regions are told apart by their codes', async () => {
  const [province] = await loadRegionProvinces()
  // The code goes in as a number and comes out as a string; fields left out become ''.
  const region = RegionSelection.fromMap({ provinceCode: Number(province!.code) })
  expect(region).toEqual({ provinceCode: '110000', provinceName: '', cityCode: '', cityName: '' })
  expect(RegionSelection.equal(region, { ...region, provinceName: '北京市' })).toBe(true)
  expect(RegionSelection.equal(region, { ...region, cityCode: '110100' })).toBe(false)
})

test('the shipped lists are whole', async () => {
  const provinces = await loadRegionProvinces()
  const codes = provinces.flatMap(({ code, cities }) => [code, ...cities.map(city => city.code)])
  // Provinces and cities go into one set, so a code that occurs twice, even across the two, makes
  // it smaller than the list.
  expect([provinces.length, new Set(codes).size]).toEqual([34, codes.length])
  expect(emojis.map(({ name, emojis }) => `${name} ${new Set(emojis).size}`)).toEqual(['表情 70', '手势 30', '爱心 19', '物品 40'])
  expect(emojis[2]!.emojis[0]).toBe('\u2764\uFE0F')
})

test('a tap whose code can\'t be fetched says so', async () => {
  const code = await fetchCode(Promise.reject(new TypeError('Failed to fetch')))
  expect([code, currentToast.value?.text]).toEqual([undefined, '网络异常，请稍后重试'])
})

test('whoever leaves the page waits no longer for the code of what they have tapped there', async () => {
  const page = stack.show('page', { render: () => null })
  // This promise never settles, so only closing the page can end the wait.
  const code = fetchCode(new Promise(() => {}))
  page.close()
  expect(await code).toBeUndefined()
})
