import { isObject, JsonObject } from '@/core/net/json-object'

/** What the back end decides for this merchant: switches, limits and texts. An empty object gives what holds until it has answered. */
export function readMerchantInfo(json: unknown) {
  const from = new JsonObject(json)
  return {
    merchantWebUrl: from.asText('merchantWebUrl') ?? '',
    /** Tags that a project may have; 0 sets no limit. */
    canSetTagCount: from.asInt('canSetTagCount') ?? 0,
    freeTxtTitle: from.asText('freeTxtTitle') ?? '',
    freeTxtContent: from.asText('freeTxtContent') ?? '',
    /** 1 leads to the recharge page, anything else to the top card. */
    applyGuideType: from.asInt('applyGuideType') ?? 2,
    /** -1 until it is known. */
    authChargeSwitch: from.asInt('authChargeSwitch') ?? -1,
    /** Seconds. */
    noticePushFrequency: from.asInt('noticePushFrequency'),
    customerServiceIssues: ['projectReleaseIssues', 'projectReviewIssues'].flatMap(key => readIssue(from.get(key))),
  }
}

/** An entry of the customer-service menu. */
export interface CustomerServiceIssue {
  value: string
}

function readIssue(json: unknown): CustomerServiceIssue[] {
  if (!isObject(json)) return []
  const from = new JsonObject(json)
  const value = from.asText('value')
  return value && from.asText('description') ? [{ value }] : []
}
