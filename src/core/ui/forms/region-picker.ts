import { stack } from '../../stack'
import type { RegionSelection } from './region-selection'

export interface RegionCity {
  code: string
  name: string
}

export interface RegionProvince extends RegionCity {
  cities: RegionCity[]
}

/** The provinces that have cities, with them. */
export async function loadRegionProvinces(): Promise<RegionProvince[]> {
  const { default: regions } = await import('@/assets/data/regions.json')
  return regions
    .filter(({ districts }) => districts.length)
    .map(({ adcode, name, districts }) => ({ code: adcode, name, cities: districts.map(city => ({ code: city.adcode, name: city.name })) }))
}

/** Answers the picked city, and nothing when the sheet was left without one. */
export async function showRegionPicker(): Promise<RegionSelection | undefined> {
  const [provinces, { default: RegionPicker }] = await Promise.all([loadRegionProvinces(), import('./RegionPicker.vue')])
  return stack.show<RegionSelection>('sheet', RegionPicker, { provinces }).result
}
