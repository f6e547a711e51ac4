import { isObject, JsonObject } from '@/core/net/json-object'
import type { WeChatOrder } from '@/platform/sdks/wechat'

/** How an order is to be paid: with what its pay app is called. */
export type PayForm = ReturnType<typeof PayForm.fromJson>

export const PayForm = {
  fromJson(json: unknown) {
    const from = new JsonObject(isObject(json) ? json : {}, true)
    return { alipayOrderString: from.asText('alipayOrderString') ?? '', wechatPrepayParams: from.object('wechatPrepayParams', readPrepayParams) }
  },
}

function readPrepayParams({ asText, asInt }: JsonObject): WeChatOrder {
  const text = (key: string) => asText(key) ?? ''
  return {
    appId: text('appId'), partnerId: text('partnerId'), prepayId: text('prepayId'), package: text('package'), nonceStr: text('nonceStr'),
    timeStamp: asInt('timeStamp') ?? 0, sign: text('sign'),
  }
}

/** A way to pay that the back end offers. */
export type PayMethod = ReturnType<typeof PayMethod.fromJson>

export const PayMethod = {
  fromJson(json: unknown) {
    const { asText } = new JsonObject(json)
    return { type: asText('type') ?? asText('code') ?? '', name: asText('name') ?? '', appId: asText('appId') ?? '' }
  },
}
