import { JsonObject } from '@/core/net/json-object'
import { shortTime } from './short-time'

/** Somebody who has looked at the merchant's projects, or whom the merchant may write to. How to reach them is told elsewhere. */
export type Customer = ReturnType<typeof Customer.fromJson>

export const Customer = {
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    const text = (key: string) => from.asText(key) ?? ''
    const lastTime = text('lastTime')
    return {
      userId: text('userId'),
      nickname: text('nickname'),
      avatar: text('avatar'),
      sex: from.asInt('sex') ?? 0,
      age: from.asInt('age') ?? 0,
      lastTime,
      displayTime: shortTime(lastTime),
      projectTitle: text('projectTitle'),
    }
  },
}
