/*
 * Lets the person pick a city from the bundled regions. `showRegionPicker` fetches the sheet's
 * code and the provinces side by side, opens the sheet with the provinces as a prop and passes on
 * its result.
 */
import { stack } from '../../stack'
import { lazily } from '../../utils/lazily'
import { fetchCode } from '../layers/fetch-code'
import type { RegionSelection } from './region-selection'

const loadRegions = lazily(() => import('@/assets/data/regions.json'))
const loadSheet = lazily(() => import('./RegionPicker.vue'))

export interface RegionCity {
  code: string
  name: string
}

export interface RegionProvince extends RegionCity {
  cities: RegionCity[]
}

/** The provinces that have cities, with them. */
export async function loadRegionProvinces(): Promise<RegionProvince[]> {
  const { default: regions } = await loadRegions()
  // A province without districts is dropped, as it would offer no city to pick.
  return regions
    .filter(({ districts }) => districts.length)
    .map(({ adcode, name, districts }) => ({ code: adcode, name, cities: districts.map(city => ({ code: city.adcode, name: city.name })) }))
}

/** Answers the picked city, and nothing when the sheet was left without one. */
export async function showRegionPicker(): Promise<RegionSelection | undefined> {
  // One wait covers both, so if either fails, no sheet opens.
  const code = await fetchCode(Promise.all([loadSheet(), loadRegionProvinces()]))
  if (!code) return undefined
  const [{ default: RegionPicker }, provinces] = code
  return stack.show<RegionSelection>('sheet', RegionPicker, { provinces }).result
}
