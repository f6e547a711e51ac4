import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { ApiException, messageOf } from '@/core/net/api-exception'
import { idValue } from '@/core/net/json'
import { isObject, JsonObject, textOf } from '@/core/net/json-object'
import { path } from '@/core/net/path'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { customMessage, readLocalCustomData } from '@/features/im/custom-message'
import { isFeePaid } from '@/features/pay/fee/run-payment-verification'
import { applied, lacksProfile, onceAtATime, submitApplication } from '@/features/projects/apply/application'
import { openProjectDetail } from '@/features/projects/open-project'
import type { ImMessage } from '@/platform/sdks/im'
import { markPerson, markPlace } from '@/services/account/presence'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { ProjectCard } from '@/services/project-card'
import type { ProjectCardData } from '../cards/card-data'
import { sourceOfCards } from '../cards/source-of-cards'
import type { ChatDetailController } from './chat-detail-controller'

/** Applies to the projects that are recommended in a chat, and notes on their cards what has come of it. */
export class CardApplications extends Controller {
  /** The project whose card is applying now; of a card without one, the message. */
  applyingCardId = ''
  private hasGreeted = false

  constructor(private readonly chat: ChatDetailController) {
    super()
  }

  override onInit() {
    const { conversation } = this.chat
    this.on(conversation.found, messages => void this.refreshStatuses(messages))
    this.on(applied, ({ id, applyId }) => {
      const cards = conversation.pages.flatMap(({ messages }) => messages).filter(message => recommendedId(message) === id)
      for (const card of cards) void conversation.writeLocalCustomData(card, { applyStatus: applyId })
    })
  }

  async apply(message: ImMessage, { jobId, title }: ProjectCardData) {
    if (this.applyingCardId || isApplied(message)) return
    this.applyingCardId = jobId || message.msgID
    try {
      await (jobId ? this.submit(message, ProjectCard.of({ id: jobId, title })) : this.greet())
    } finally {
      this.applyingCardId = ''
    }
  }

  private async submit(message: ImMessage, project: ProjectCard) {
    const { chat } = this
    const isStillHere = markPlace()
    const isSamePerson = markPerson()
    const source = sourceOfCards(chat)
    const event = { job_id: project.id, ...source }
    await locator.get(ZoChatService).ensureUserIMOnline()
    AnalyticsService.trackEvent('apply_click', event)
    try {
      const application = isSamePerson() && await onceAtATime(project, () => submitApplication('/app/apply/submit', project, source))
      if (!application || !isSamePerson()) return
      const { publisher, projectId, applyId } = application
      AnalyticsService.trackEvent('apply_submit', event)
      if (!isStillHere()) ToastUtil.success('报名成功')
      await chat.conversation.writeLocalCustomData(message, { applyStatus: applyId })
      await chat.goOnWith(publisher, { projectId, applyId, projectTitle: project.title })
    } catch (error) {
      const isCurable = isSamePerson() && await this.explain(message, project, error)
      if (isCurable && isStillHere()) openProjectDetail(project, source)
    }
  }

  /**
   * The back end may have taken an application without saying so. What it has not refused can be tried again,
   * and so can what the person can cure on the project's page; this answers whether they can.
   */
  private async explain(message: ImMessage, project: ProjectCard, error: unknown): Promise<boolean> {
    await this.refreshStatuses([message])
    if (isApplied(this.chat.conversation.find(({ msgID }) => msgID === message.msgID) ?? message)) {
      ToastUtil.success('报名成功')
      return false
    }
    const isRefused = error instanceof ApiException
    const isCurable = isRefused && (lacksProfile(error) || await owesFee(project))
    if (isRefused && !isCurable) await this.chat.conversation.writeLocalCustomData(message, { applyMessage: error.message })
    ToastUtil.error(messageOf(error, '报名失败，请稍后重试'))
    return isCurable
  }

  /** Asks the publisher instead, where a card has no project to apply to. */
  private async greet() {
    if (this.chat.isSystemPush) return ToastUtil.show('该项目暂时无法报名')
    if (this.hasGreeted) return ToastUtil.show('已联系商家，请等待回复')
    this.hasGreeted = await this.chat.greet()
  }

  /** How the user's applications to the recommended projects stand. Only that they have applied is certain for good. */
  async refreshStatuses(messages: readonly ImMessage[]) {
    const cards = messages.filter(message => recommendedId(message) && !isApplied(message))
    if (!cards.length || !this.chat.isLoggedIn) return
    const projectIds = [...new Set(cards.map(recommendedId))].map(idValue)
    const statuses = await ApiClient.user.post('/app/apply/status/batch', { body: { projectIds } }).catch(() => undefined)
    if (!isObject(statuses)) return
    for (const card of cards) {
      const note = noteOf(statuses[recommendedId(card)])
      const isNews = note && (note.applyStatus !== undefined || note.applyMessage !== readLocalCustomData(card).applyMessage)
      if (isNews) await this.chat.conversation.writeLocalCustomData(card, note)
    }
  }
}

const isApplied = (message: ImMessage) => 'applyStatus' in readLocalCustomData(message)

/** The project takes a fee, and that has not been paid. */
async function owesFee({ id }: ProjectCard) {
  try {
    const project = ProjectCard.fromDetailJson(await ApiClient.user.get(path`/app/project/detail/${id}`))
    return project.needPaymentVerify && !await isFeePaid(project)
  } catch {
    return false
  }
}

function recommendedId(message: ImMessage) {
  const { type = '', data } = customMessage(message) ?? {}
  return ['push_card', '1'].includes(type) ? textOf(data?.bizId ?? '') : ''
}

/** What a card keeps of the back end's answer; an earlier refusal goes where that tells of none. */
function noteOf(answer: unknown): { applyStatus?: string, applyMessage?: string } | undefined {
  if (!isObject(answer)) return undefined
  const { asInt, asText } = new JsonObject(answer)
  const status = asInt('status')
  if (status === 1) return { applyStatus: asText('mchImAccount') ?? '' }
  return status === null ? undefined : { applyMessage: status === 0 ? asText('failMessage') ?? '' : undefined }
}
