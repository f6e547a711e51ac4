import { expect, test } from 'vitest'
import emojis from '@/assets/data/emojis.json'
import { loadRegionProvinces } from './forms/region-picker'
import { RegionSelection } from './forms/region-selection'

test('regions are told apart by their codes', async () => {
  const [province] = await loadRegionProvinces()
  const region = RegionSelection.fromMap({ provinceCode: Number(province!.code) })
  expect(region).toEqual({ provinceCode: '110000', provinceName: '', cityCode: '', cityName: '' })
  expect(RegionSelection.equal(region, { ...region, provinceName: '北京市' })).toBe(true)
  expect(RegionSelection.equal(region, { ...region, cityCode: '110100' })).toBe(false)
})

test('the shipped lists are whole', async () => {
  const provinces = await loadRegionProvinces()
  const codes = provinces.flatMap(({ code, cities }) => [code, ...cities.map(city => city.code)])
  expect([provinces.length, new Set(codes).size]).toEqual([34, codes.length])
  expect(emojis.map(({ name, emojis }) => `${name} ${new Set(emojis).size}`)).toEqual(['表情 70', '手势 30', '爱心 19', '物品 40'])
  expect(emojis[2]!.emojis[0]).toBe('\u2764\uFE0F')
})
