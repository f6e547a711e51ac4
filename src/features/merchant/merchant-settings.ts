import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject } from '@/core/net/json-object'
import { log } from '@/core/utils/log'
import { shareRunning } from '@/core/utils/share-running'
import { NoticeService } from '@/features/im/notices/notice-service'

/** What the back end decides for this merchant. */
export class MerchantSettings extends Controller {
  private readonly notices = locator.put(NoticeService)
  info = readMerchantInfo({})
  private isKnown = false

  async fetch() {
    if (!this.isKnown) await this.ask()
  }

  private readonly ask = shareRunning(async () => {
    try {
      const reply = await ApiClient.merchant.get('/merchant/info')
      if (this.closed || !isObject(reply)) return
      this.info = readMerchantInfo(reply)
      this.isKnown = true
      this.notices.merchantFrequency = this.info.noticePushFrequency
    } catch (error) {
      log('[MerchantMain] initCustomerService error:', error)
    }
  })

  /** Answers whether `info.authChargeSwitch` is known, after asking for it if the start could not learn it. */
  async ensureAuthChargeSwitch(): Promise<boolean> {
    if (this.info.authChargeSwitch === -1) await this.ask()
    return this.info.authChargeSwitch !== -1
  }

  /** Where the back end wants it, merchants are led to recharge instead of buying a top card. */
  get isRechargeOffered() {
    return this.info.applyGuideType === 1
  }
}

/** Switches, limits and texts. An empty object gives what holds until it has answered. */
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
