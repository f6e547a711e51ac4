/*
 * Takes a tap on the apply button through a chain of steps: login, apply status, qualification,
 * fee, submission, and then the chat or the contacts. The page's controller carries the state that
 * the steps share, namely the status, whether it is known, the last refusal and the busy flag.
 * Each run also holds a check of whether the person is still in the same place, asked again after
 * long waits. Steps that end the flow early answer undefined, and only an application leads on to
 * the publisher.
 */
import { locator } from '@/core/locator'
import { ApiException, isFault, messageOf } from '@/core/net/api-exception'
import { stack, type Layer } from '@/core/stack'
import { Stopped } from '@/core/stopped'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { lazily } from '@/core/utils/lazily'
import { log } from '@/core/utils/log'
import { markTold } from '@/features/pay/fee/kept-fee'
import { isKeptFeePaid, runPaymentVerification } from '@/features/pay/fee/run-payment-verification'
import { showProfileCompletionSheet } from '@/features/profile/show-profile-completion-sheet'
import { AuthService } from '@/services/account/auth-service'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import { merchantImId } from '@/services/account/im-id'
import { markPlace, whileOnPage } from '@/services/account/presence'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { AppEnv } from '@/services/config/app-env'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { ZoChatService } from '@/services/im/zo-chat-service'
import type { ProjectCard } from '@/services/project-card'
import type { JobDetailController } from '../detail/job-detail-controller'
import { HomeController } from '../home/home-controller'
import { lacksProfile, onceAtATime, submitApplication, whenPaid, type Application } from './application'
import { takeChatContactCard } from './chat-contact-card'
import ContactSheet from './ContactSheet.vue'
import { openPublisherChat } from './open-publisher-chat'
import { isQualified } from './qualification'
import { showContactConfirmPopup } from './show-contact-confirm-popup'

/** Nobody is asked for money as long as they may have applied already. */
const UNKNOWN = '暂时无法确认报名状态，请稍后重试'
const loadClaims = lazily(() => import('../claim/show-recommend-popups'))

/** The way to apply has been tapped or slid: applies, or goes on with the chat of somebody who has applied. */
export async function onApplyTap(detail: JobDetailController) {
  // The layer is remembered before any waiting, because the recommendations at the very end are
  // shown for this page and not for whatever is on top by then.
  const { project } = detail
  const { page } = stack
  if (!project || !page) return
  // Logging in ends this tap; the person has to tap again to apply.
  if (!locator.get(AuthService).isLoggedIn) return void await ensureLoggedIn()
  const isStillHere = markPlace()
  const application = await onceAtATime(project, async () => {
    // Going online starts before the status is looked up, so that both run side by side and the
    // person waits only for the slower one.
    const online = locator.get(ZoChatService).ensureUserIMOnline()
    const isKnown = detail.applyStatusKnown && !project.needPaymentVerify        // who has applied on another phone must not pay again
    await waiting(detail, whileOnPage(Promise.all([online, isKnown || detail.refreshApplyStatus()])))
    // Only projects with a fee stop here. A free one goes on with an unknown status, since a
    // second attempt costs nothing.
    if (project.needPaymentVerify && !detail.applyStatusKnown) return ToastUtil.show(UNKNOWN)
    if (detail.applyStatus === 'applied') return void continueChat(detail, project)
    if (detail.applyStatus !== 'hidden') return apply(detail, project, isStillHere)
  }).catch((error: unknown) => ToastUtil.show(messageOf(error, '报名失败，请重试')))
  // The wait for a late fee begins after the guarded run has ended. Once the fee has arrived, the
  // submission goes out without asking for qualification or payment again.
  const followed = application === 'gone' ? await whenPaid(project, () => isKeptFeePaid(project), () => submit(detail, project, isStillHere)) : application
  if (followed) await leadOn(project, followed, page, isStillHere)
}

/** The page says so while the person has nothing to do but wait. */
async function waiting<T>(detail: JobDetailController, work: Promise<T>): Promise<T> {
  detail.applying = true
  try {
    return await work
  } finally {
    detail.applying = false
  }
}

function continueChat({ chatPeerId, applyId }: JobDetailController, project: ProjectCard) {
  openPublisherChat(project, chatPeerId || merchantImId(project.mchUserId ?? ''), { applyId })
}

/** Answers the application, or that the page has gone while its fee was awaited. */
async function apply(detail: JobDetailController, project: ProjectCard, isStillHere: () => boolean): Promise<Application | 'gone' | undefined> {
  AnalyticsService.trackEvent('apply_click', detail.eventParams)
  // The qualification may open a sheet, so the place is checked afterwards; whoever has left gets
  // neither a payment nor an application.
  if (!await isQualified(project) || !isStillHere()) return
  // Handed to the payment as a callback. It returns quietly only if applying is still possible,
  // and throws a message for the person in every other case.
  const lookOnceMore = async () => {
    await detail.refreshApplyStatus()
    if (!detail.applyStatusKnown) throw new Stopped(UNKNOWN)
    if (detail.applyStatus === 'applied') throw new Stopped('您已报名过该项目')
    if (detail.applyStatus === 'hidden') throw new Stopped('该项目暂时不能报名')
  }
  if (project.needPaymentVerify) {
    // Both values are read before the payment starts, because a refresh during it can change the
    // status, and an earlier failure would no longer show.
    const { applyStatus, feeRefusal } = detail
    const end = await runPaymentVerification(project, {
      waiting: work => waiting(detail, work), lookOnceMore, hasFailed: applyStatus === 'failed', refusal: feeRefusal,
    })
    // Passes on "gone" or undefined; only "paid" goes on to the submission.
    if (end !== 'paid') return end
  }
  return submit(detail, project, isStillHere)
}

async function submit(detail: JobDetailController, project: ProjectCard, isStillHere: () => boolean): Promise<Application | undefined> {
  const { source, eventParams } = detail
  try {
    const application = await waiting(detail, send(detail, project))
    if (source.source_name === '近期热榜推荐') void locator.find(HomeController)?.fetchTrending()
    AnalyticsService.trackEvent('apply_submit', { ...eventParams, app_channel: AppEnv.channelCode })
    return application
  } catch (error) {
    const isRefused = error instanceof ApiException && !isFault(error)
    // Kept for the next tap, which hands it to the payment. A missing profile leaves it empty,
    // because the person can complete that and try again.
    detail.feeRefusal = isRefused && !lacksProfile(error) ? error.message || '报名失败' : ''
    if (detail.feeRefusal) void markTold(project)
    // No clear refusal came, yet the refreshed status says applied: the submission got through and
    // only its answer was lost. Success is told, but without an application there is no chat to
    // lead on to.
    if (!isRefused && detail.applyStatus === 'applied') ToastUtil.success('报名成功')
    else if (isStillHere() && detail.publishType === 2 && lacksProfile(error)) await showProfileCompletionSheet()
    else ToastUtil.show(messageOf(error, '报名失败'))
  }
}

/**
 * The status must be refreshed before the error goes on, as the caller decides by it between
 * success and failure.
 */
async function send(detail: JobDetailController, project: ProjectCard) {
  try {
    return await submitApplication('/app/apply/submit', project, detail.source)
  } catch (error) {
    await detail.refreshApplyStatus()                  // the back end may have taken it without saying so
    throw error
  }
}

/** From an application to its publisher, by the way that the back end has chosen, and then to more projects. */
async function leadOn(project: ProjectCard, { publisher, applyId, redirectMethod, contacts }: Application, page: Layer, isStillHere: () => boolean) {
  if (!isStillHere()) return ToastUtil.success('报名成功')
  // The device switch overrides the project's own way: with 1, even a redirectMethod of 1 becomes
  // 2, and the contact sheet is skipped.
  const method = locator.get(DeviceConfigService).config?.imContactConsentSwitch === 1 ? 2 : redirectMethod
  if (![1, 2, 3].includes(method)) return
  // Only way 1 shows the sheet. A true result falls through to the chat; anything else ends with
  // the question about the contacts.
  if (method === 1 && !await stack.show<boolean>('sheet', ContactSheet, { contacts, project }).result) {
    // The card is taken even if the person has left, so it is used up either way. A contact from
    // the chat goes before those of the application.
    const sent = takeChatContactCard(publisher)
    if (isStillHere()) await showContactConfirmPopup(sent.length ? sent : contacts, project.id)
    return
  }
  // Spreading false adds nothing, so way 3 opens the chat without the return dialog.
  const chat = openPublisherChat(project, publisher, { applyId, ...method !== 3 && { showReturnDialog: true } })
  if (!chat) return
  // Recommendations wait until the chat has closed; if they fail to load, that is only logged, as
  // the application is already done.
  await chat.result
  try {
    const { showRecommendPopups } = await loadClaims()
    await showRecommendPopups(page)
  } catch (error) {
    log('[Apply] recommendations:', error)
  }
}
