import { JsonObject } from '../../net/json-object'

/** A city that was picked. The record itself is what is sent and stored. */
export interface RegionSelection {
  provinceCode: string
  provinceName: string
  cityCode: string
  cityName: string
}

export const RegionSelection = {
  fromMap(map: Record<string, unknown>): RegionSelection {
    const text = (key: string) => new JsonObject(map).asText(key) ?? ''
    return {
      provinceCode: text('provinceCode'), provinceName: text('provinceName'), cityCode: text('cityCode'), cityName: text('cityName'),
    }
  },

  /** Names do not count: they change now and then, the codes stay. */
  equal: (a: RegionSelection, b: RegionSelection) => a.provinceCode === b.provinceCode && a.cityCode === b.cityCode,
}
