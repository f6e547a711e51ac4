/*
 * Applies straight from a card, without the project's page, and then opens the chat with the
 * publisher. The boolean answer tells the caller whether the matter is settled: false sends the
 * person to the project's page, where they can go on.
 */
import { locator } from '@/core/locator'
import { messageOf } from '@/core/net/api-exception'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { AuthService } from '@/services/account/auth-service'
import { markPlace } from '@/services/account/presence'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { AppEnv } from '@/services/config/app-env'
import { ZoChatService } from '@/services/im/zo-chat-service'
import type { ProjectCard } from '@/services/project-card'
import type { ProjectSource } from '../project-source'
import { onceAtATime, submitApplication } from './application'
import { openPublisherChat } from './open-publisher-chat'

/** Applies to a project that needs no more than one tap. False when its page has to be opened instead. */
export async function tryDirectApply(project: ProjectCard, from: ProjectSource, onApplied?: () => void): Promise<boolean> {
  const needsItsPage = project.directSignupEnabled !== 1 || project.needPaymentVerify || [2, 3].includes(project.jumpType)
  if (needsItsPage || !locator.get(AuthService).isLoggedIn) return false
  // No outcome from the guard counts as settled, so a second tap during a running application
  // opens no page.
  return await onceAtATime(project, () => applyDirectly(project, from, onApplied)) ?? true
}

async function applyDirectly(project: ProjectCard, from: ProjectSource, onApplied?: () => void) {
  const isStillHere = markPlace()
  // An error is told only to somebody who has left. Whoever is still here gets no toast, because
  // the false answer opens the page instead.
  const application = await whileBusy(directSubmit(project, from)).catch((error: unknown) => {
    if (!isStillHere()) ToastUtil.show(messageOf(error, '报名失败'))
  })
  if (!application) return !isStillHere()              // to somebody who has gone elsewhere, no page opens

  // Runs before the chat opens, and also when the person has gone elsewhere.
  onApplied?.()
  AnalyticsService.trackEvent('apply_submit', {
    job_id: project.id, source: from.source, source_name: from.source_name, app_channel: AppEnv.channelCode, apply_type: 'direct',
  })
  const { publisher, applyId } = application
  if (isStillHere()) openPublisherChat(project, publisher, { applyId, showReturnDialog: true })
  else ToastUtil.success('报名成功')
  return true
}

async function directSubmit(project: ProjectCard, from: ProjectSource) {
  // Going online comes first; if it fails, nothing is submitted.
  await locator.get(ZoChatService).ensureUserIMOnline()
  return submitApplication('/app/apply/direct-submit', project, from)
}
