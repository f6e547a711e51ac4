/*
 * Reads one application record into plain values for the merchant's lists. Absent texts become
 * empty and absent numbers 0, while `deductionType` may stay without a value, so whoever uses it
 * has to allow for that.
 */
import { JsonObject } from '@/core/net/json-object'
import { shortTime } from './short-time'

/** Somebody's application to one of the merchant's projects. */
export type Applicant = ReturnType<typeof Applicant.fromJson>

export const Applicant = {
  fromJson(json: unknown) {
    const from = new JsonObject(json, true)
    const text = (key: string) => from.asText(key) ?? ''
    const int = (key: string) => from.asInt(key) ?? 0
    // `text` takes real texts only, unlike `asText`: a `visitTime` of 5 counts as absent and
    // `createTime` takes its place.
    const visitTime = from.text('visitTime') ?? from.text('createTime') ?? ''
    return {
      id: text('id'),
      /** At the IM cloud they are "app_" and this. */
      appUserId: text('appUserId'),
      projectId: text('projectId'),
      appUserNickname: text('appUserNickname'),
      avatar: text('avatar'),
      appUserSex: int('appUserSex'),
      appUserAge: int('appUserAge'),
      appUserPhone: text('appUserPhone'),
      wechat: text('wechat'),
      qq: text('qq'),
      /** The address of a picture. */
      qrcode: text('qrcode'),
      projectTitle: text('projectTitle'),
      applyPrice: Number(text('applyPrice')) || 0,
      visitTime,
      displayTime: shortTime(visitTime),
      type: int('type'),
      deductionType: from.int('deductionType'),
    }
  },
}
