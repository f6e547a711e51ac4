/*
 * Turns the back end's recharge settings into the packages on offer and the ways to pay for them.
 * Packages and pay types are read entry by entry, and a pay type is then joined with its app id,
 * which arrives apart from it in `payAppIds`.
 */
import { JsonObject, readEntries } from '@/core/net/json-object'
import type { PayPlatform } from '@/features/pay/pay-apps-service'

/** What a merchant can recharge, and how they can pay for it. */
export type RechargeConfig = ReturnType<typeof RechargeConfig.fromJson>
export type RechargePackage = ReturnType<typeof readPackage>

export const RechargeConfig = {
  fromJson(json: unknown) {
    const from = new JsonObject(json, true)
    const appIds = from.object('payAppIds', ({ asText }) => ({ wechat: asText('wxPayAppId'), alipay: asText('aliPayAppId') }))
    return {
      businessType: from.asText('businessType') ?? '',
      packages: readEntries(from.get('rechargePackages'), readPackage),
      /** Those whose app knows this one. */
      payTypes: readEntries(from.get('rechargeTypes'), readPayType).flatMap(({ type, label }) => {
        // A type other than 'wechat' or 'alipay' gives false here, and a platform without an id
        // gives nothing usable; both are dropped, so what remains has an app id to pay with.
        const appId = isPlatform(type) && appIds?.[type]
        return appId ? [{ type, label, appId }] : []
      }),
    }
  },
}

function readPackage(json: unknown) {
  const { asText } = new JsonObject(json)
  const code = asText('dictValue') ?? ''
  return { label: asText('dictLabel') ?? '', code, remark: asText('remark') ?? '', isCustom: code === '-1' }
}

function readPayType(json: unknown) {
  const { asText } = new JsonObject(json)
  const label = asText('dictLabel') ?? ''
  return { type: asText('dictValue') ?? '', label: label === '微信支付' ? '微信' : label }
}

const isPlatform = (type: string): type is PayPlatform => type === 'wechat' || type === 'alipay'
