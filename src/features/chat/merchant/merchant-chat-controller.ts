/*
 * Adds to the common chat what a merchant needs: the applicant's traits, the rights to media and
 * contact, the install card and the report on an application. Most of it hangs on `about`, which
 * is filled from the messages and may change while the chat is open, so methods read it when they
 * are called. `onInit` starts the requests without waiting, and until they answer the fields keep
 * their empty defaults.
 */
import type { Args } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { JsonObject } from '@/core/net/json-object'
import { path } from '@/core/net/path'
import { stack, type Layer } from '@/core/stack'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { needsContactConsent } from '@/features/im/contact-consent'
import type { Report } from '@/features/im/outbox/report'
import { fetchOwnApp, noApp } from '@/features/merchant/account/own-app'
import { readImId } from '@/services/account/im-id'
import { ChatController, type SentKind } from '../chat-controller'
import { quietly } from '../quietly'
import { Restrictions } from './restrictions'

const sexes: Record<number, string> = { 1: '男', 2: '女' }

/** A merchant's chat with somebody who looks for work. */
export class MerchantChatController extends ChatController {
  /**
   * Made before `traits` and `app` are set, since fields are initialised in order. Its constructor
   * can't count on them.
   */
  override readonly restrictions = this.part(new Restrictions(this))
  /** The applicant's sex and age, as far as they are known. */
  traits: readonly string[] = []
  /** Applicants can be asked to install it. */
  app = noApp

  override onInit(args: Args, layer?: Layer) {
    super.onInit(args, layer)
    // Runs at once and again whenever the messages lead to another application.
    this.watch(() => this.about.applyId, () => quietly(this.fetchUserInfo()), { immediate: true })
    // Not immediate, so it is the return from another page that refreshes, for instance after top
    // cards have been bought.
    this.watch(() => stack.page === layer, isOnTop => {
      if (isOnTop) this.restrictions.refresh()
    })
    quietly(this.fetchImConfig())
    quietly(this.fetchApp())
    quietly(this.fetchImVideoEnabled())
  }

  protected override get needsApplication() { return true }

  private get appUserId() {
    return readImId(this.userID).id
  }

  openProject = () => {
    const { projectId } = this.about
    if (projectId) stack.open('/merchant/project/detail', { projectId })
  }

  /** The service exchanges the contacts; what comes of it arrives as a message. */
  getContact = () => this.attempt('获取联系方式失败，请稍后重试', async () => {
    const { about: { applyId }, appUserId, userID } = this
    // With application 70001 this is `/merchant/apply/70001/contact`; without one the applicant's
    // user id takes its place. The application's id comes from a message of the other side, so it
    // goes in through `path` and not through a plain template.
    const address = applyId ? path`/merchant/apply/${applyId}/contact` : path`/merchant/customer/unlock-contact/${appUserId}`
    await whileBusy(ApiClient.merchant.get(address, { appImUserId: userID }))
    ToastUtil.success(needsContactConsent() ? '已向对方发送联系方式请求' : '已获取联系方式')
  }, ToastUtil.error)

  sendOneKeyInstall = async () => {
    const { qrcodeUrl, landingUrl } = this.app
    // Checked before the panel closes, so that it stays open when the card can't be sent.
    if (!qrcodeUrl || !landingUrl) return ToastUtil.error('请先在编辑资料中设置二维码 和 落地页地址')
    this.panel = ''
    const data = { msgType: 2, bizType: 4, bizDesc: qrcodeUrl, msgTitle: '应用下载', bizId: landingUrl }
    await this.deliver('card', { custom: JSON.stringify({ type: '4', data, description: '4' }) })
  }

  protected override maySend(kind: 'image' | 'video') {
    // `showRestrictedDialog` is taken off its object and called alone, so it has to work without a
    // `this` from the call.
    const { canSendImage, canSendVideo, showRestrictedDialog } = this.restrictions
    const may = kind === 'image' ? canSendImage : canSendVideo
    if (!may) void showRestrictedDialog()
    return may
  }

  protected override reportOf(kind: SentKind): Report | undefined {
    const { applyId } = this.about
    // Images sent as a phrase carry no report, nor does anything while no application is known.
    return kind !== 'phrase image' && applyId ? { applyId } : undefined
  }

  private async fetchUserInfo() {
    const { applyId } = this.about
    if (!applyId) return
    // The application may change while the request runs; the turn lets a late answer for the
    // earlier one be dropped.
    const isNewest = this.turn('applicant')
    const applicant = new JsonObject(await ApiClient.merchant.get(path`/merchant/apply/${applyId}/user-info`))
    if (!isNewest()) return
    const age = applicant.asInt('age')
    // Sex 2 and age 25 give 女 and 25岁. An unknown sex, or an age that is missing or 0, becomes
    // empty text and is filtered out, so no blank trait is shown.
    this.traits = [sexes[applicant.asInt('sex') ?? 0] ?? '', age ? `${age}岁` : ''].filter(Boolean)
  }

  private async fetchImConfig() {
    const config = new JsonObject(await ApiClient.merchant.get('/merchant/im/config-im', { appUserId: this.appUserId }))
    this.pushTemplate = config.asText('xiaomiConfig') ?? ''
  }

  private async fetchApp() {
    this.app = await fetchOwnApp()
  }

  private async fetchImVideoEnabled() {
    // Only a literal `true` switches video on. If the request fails, the assignment is not reached
    // and the former value stays.
    this.videoEnabled = await ApiClient.merchant.get('/merchant/im/video-enabled') === true
  }
}
