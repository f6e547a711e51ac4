import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { log } from '@/core/utils/log'
import { within } from '@/core/utils/within'
import { platform } from '@/platform'
import type { AlipayReply } from '@/platform/sdks/alipay'
import type { WeChatPage, WeChatResponse, WeChatScene } from '@/platform/sdks/wechat'
import { DeviceConfigService } from '@/services/config/device-config-service'

export type PayPlatform = 'wechat' | 'alipay'

const registered: Partial<Record<PayPlatform, string>> = {}

/** What the services that work through the WeChat and Alipay apps have in common. A call that fails answers false or nothing. */
export abstract class PayAppsService extends Controller {
  /** The app stands with each of them under one id, the last. */
  async ensureRegistered(app: PayPlatform, appId: string | undefined) {
    if (!appId || registered[app] === appId) return
    try {
      await platform[app].register(appId)
      registered[app] = appId
    } catch (error) {
      log(`[Pay] ${app} register error:`, error)
    }
  }

  /** The id under which the configuration's payment channels know this app. */
  appIdFor(app: PayPlatform): string | undefined {
    const channels = locator.find(DeviceConfigService)?.config?.payChannels
    return channels?.find(({ type, appId }) => type === app && appId)?.appId
  }

  registerWechatFromConfig() {
    return this.ensureRegistered('wechat', this.appIdFor('wechat'))
  }

  shareWebPageToWechat(page: WeChatPage, scene: WeChatScene) {
    return this.accepted(platform.wechat.shareWebPage(page, scene))
  }

  shareImageToWechat(image: Blob, scene: WeChatScene) {
    return this.accepted(platform.wechat.shareImage(image, scene))
  }

  protected callAlipay(order: string) {
    return this.replied(platform.alipay.pay(order))
  }

  protected runAlipayAuth(authInfo: string) {
    return this.replied(platform.alipay.authorise(authInfo))
  }

  /**
   * Asks WeChat for something, and waits for what the person has done there. False when WeChat does not take the request, nothing after `limit`.
   * Most responses do not say which request they answer: they go to the last of their kind. Where they do, `isAnswer` knows.
   */
  protected async askWechat(
    kind: WeChatResponse['kind'], request: () => Promise<boolean>, limit: number, isAnswer: (response: WeChatResponse) => boolean = () => true,
  ): Promise<WeChatResponse | false | undefined> {
    const isNewest = this.turn(kind)
    const response = this.wait<WeChatResponse | undefined>(undefined)
    const stop = this.own(platform.wechat.onResponse(given => {
      if (given.kind === kind && isNewest() && isAnswer(given)) response.complete(given)
    }))
    try {
      return await this.accepted(request()) && await within(limit, response.promise)
    } catch {
      return undefined
    } finally {
      stop()
    }
  }

  protected async accepted(request: Promise<boolean>): Promise<boolean> {
    try {
      return await request
    } catch (error) {
      log('[WeChat]', error)
      return false
    }
  }

  private async replied(request: Promise<AlipayReply>): Promise<AlipayReply | undefined> {
    try {
      return await request
    } catch (error) {
      log('[Alipay]', error)
    }
  }
}
