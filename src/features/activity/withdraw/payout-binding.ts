import { JsonObject } from '@/core/net/json-object'

/** A user's account at WeChat or Alipay, as far as payouts go. */
export type PayoutBinding = ReturnType<typeof PayoutBinding.fromJson>

export const PayoutBinding = {
  fromJson(json: unknown) {
    const { asText, asWhole } = new JsonObject(json)
    return {
      payPlatform: asText('payPlatform') ?? '',
      /** Empty while none is bound. */
      platformAccountId: asText('platformAccountId') ?? '',
      /** Whether WeChat pays out without asking its user each time: 1 waits for their consent, 2 is in force. */
      transferNoConfirmState: asWhole('transferNoConfirmState') ?? 0,
      /** What WeChat is asked for that consent with. */
      transferPackageInfo: asText('transferPackageInfo') ?? '',
    }
  },
}

/** With what WeChat or Alipay is asked for a consent. */
export type PayoutAuthInfo = ReturnType<typeof PayoutAuthInfo.fromJson>

export const PayoutAuthInfo = {
  fromJson(json: unknown) {
    const { asText } = new JsonObject(json)
    return { authInfo: asText('authInfo') ?? '', mchId: asText('mchId') ?? '' }
  },
}
