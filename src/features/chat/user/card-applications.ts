import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { ApiException, messageOf } from '@/core/net/api-exception'
import { idValue } from '@/core/net/json'
import { isObject, JsonObject, textOf } from '@/core/net/json-object'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { customMessage, readLocalCustomData } from '@/features/im/custom-message'
import { onceAtATime, submitApplication } from '@/features/projects/apply/application'
import type { ImMessage } from '@/platform/sdks/im'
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
    this.on(this.chat.conversation.found, messages => void this.refreshStatuses(messages))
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
    const { page } = stack
    const source = sourceOfCards(chat)
    const event = { job_id: project.id, ...source }
    await locator.get(ZoChatService).ensureUserIMOnline()
    AnalyticsService.trackEvent('apply_click', event)
    try {
      const application = await onceAtATime(project, () => submitApplication('/app/apply/submit', project, source))
      if (!application) return
      const { publisher, projectId, applyId } = application
      AnalyticsService.trackEvent('apply_submit', event)
      if (stack.page !== page) ToastUtil.success('报名成功')
      await chat.conversation.writeLocalCustomData(message, { applyStatus: applyId })
      await chat.goOnWith(publisher, { projectId, applyId, projectTitle: project.title })
    } catch (error) {
      await this.explain(message, error)
    }
  }

  /** The back end may have taken an application without saying so. What it has not refused can be tried again. */
  private async explain(message: ImMessage, error: unknown) {
    await this.refreshStatuses([message])
    if (isApplied(this.chat.conversation.find(({ msgID }) => msgID === message.msgID) ?? message)) return ToastUtil.success('报名成功')
    ToastUtil.error(messageOf(error, '报名失败，请稍后重试'))
    if (error instanceof ApiException) await this.chat.conversation.writeLocalCustomData(message, { applyMessage: error.message })
  }

  /** Asks the publisher instead, where a card has no project to apply to. */
  private async greet() {
    if (this.chat.isSystemPush) return ToastUtil.show('该项目暂时无法报名')
    if (this.hasGreeted) return ToastUtil.show('已联系商家，请等待回复')
    this.hasGreeted = await this.chat.greet()
  }

  /** How the user's applications to the recommended projects stand, where the cards don't tell yet. */
  async refreshStatuses(messages: readonly ImMessage[]) {
    const cards = messages.filter(message => recommendedId(message) && !isNoted(message))
    if (!cards.length || !this.chat.isLoggedIn) return
    const projectIds = [...new Set(cards.map(recommendedId))].map(idValue)
    const statuses = await ApiClient.user.post('/app/apply/status/batch', { body: { projectIds } }).catch(() => undefined)
    if (!isObject(statuses)) return
    for (const card of cards) {
      const note = noteOf(statuses[recommendedId(card)])
      if (note) await this.chat.conversation.writeLocalCustomData(card, note)
    }
  }
}

const isApplied = (message: ImMessage) => 'applyStatus' in readLocalCustomData(message)
const isNoted = (message: ImMessage) => isApplied(message) || 'applyMessage' in readLocalCustomData(message)

function recommendedId(message: ImMessage) {
  const { type = '', data } = customMessage(message) ?? {}
  return ['push_card', '1'].includes(type) ? textOf(data?.bizId ?? '') : ''
}

function noteOf(status: unknown) {
  if (!isObject(status)) return undefined
  const { asInt, asText } = new JsonObject(status)
  if (asInt('status') === 0) return { applyMessage: asText('failMessage') ?? '' }
  return asInt('status') === 1 && asText('mchImAccount') ? { applyStatus: asText('mchImAccount') } : undefined
}
