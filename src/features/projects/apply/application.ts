import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { ApiException } from '@/core/net/api-exception'
import { idValue, writeJson } from '@/core/net/json'
import { JsonObject } from '@/core/net/json-object'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { lazily } from '@/core/utils/lazily'
import { forgetFee } from '@/features/pay/fee/kept-fee'
import { PAY_LIMIT } from '@/features/pay/pay-limit'
import { pause } from '@/platform/later'
import { AuthService } from '@/services/account/auth-service'
import { merchantImId } from '@/services/account/im-id'
import { markPerson } from '@/services/account/presence'
import { answered } from '@/services/deeds/answered'
import type { ProjectCard } from '@/services/project-card'
import type { ProjectSource } from '../project-source'
import { parseApplyContacts } from './contact-entry'

const loadReporter = lazily(() => import('@/services/analytics/attribution-reporter'))
/** Between two questions about a payment; in ms. */
const GAP = 3000
const PROFILE_REFUSALS = [6002, 6003]
/** The applications that are under way. One that still waits for its fee makes room for another tap. */
const underWay = new Map<string, { isWaiting: boolean }>()
export const isUnderWay = (projectId: string) => underWay.has(projectId)
/** The back end has taken an application, from whatever page it came. */
export const applied = new Emitter<{ id: string, publisher: string, applyId: string }>()

async function hold<T>(id: string, isWaiting: boolean, act: (mine: { isWaiting: boolean }) => Promise<T>): Promise<T> {
  const mine = { isWaiting }
  underWay.set(id, mine)
  try {
    return await act(mine)
  } finally {
    if (underWay.get(id) === mine) underWay.delete(id)
  }
}

/** Runs `apply`, unless an application to the same project is under way, from whatever page. */
export async function onceAtATime<T>({ id }: ProjectCard, apply: () => Promise<T>): Promise<T | undefined> {
  if (underWay.get(id)?.isWaiting === false) return void ToastUtil.show('正在报名，请稍候')
  return hold(id, false, apply)
}

/** Runs `apply` as soon as `isPaid` says so, for somebody who can still be paying. They need no page for that. */
export function whenPaid<T>({ id }: ProjectCard, isPaid: () => Promise<unknown>, apply: () => Promise<T>): Promise<T | undefined> {
  const isSamePerson = markPerson()
  const start = performance.now()
  return hold(id, true, async mine => {
    const isWanted = () => isSamePerson() && underWay.get(id) === mine
    while (isWanted() && performance.now() - start < PAY_LIMIT) {
      const isReady = await isPaid().catch(() => false)
      if (!isWanted()) break
      if (isReady) {
        mine.isWaiting = false
        return apply()
      }
      await pause(GAP)
    }
  })
}

export const fetchApplyStatus = async (projectId: string) =>
  new JsonObject(await ApiClient.user.post('/app/apply/status', { body: { projectId: idValue(projectId) } }) ?? {})

/** Sends an application. Lenient with the answer: nothing in it undoes that the person has applied. */
export async function submitApplication(path: string, project: ProjectCard, { source_name, tab_name, sourceDetail }: ProjectSource) {
  const userId = locator.get(AuthService).userInfo?.userId
  const body = { projectId: idValue(project.id), source: tab_name || source_name, sourceDetail: sourceDetail && await writeJson(sourceDetail) }
  const { InAppBannerService } = await import('@/features/im/banners/in-app-banner-service')
  const banners = locator.put(InAppBannerService)
  let publisher = ''
  banners.pause()
  try {
    const reply = new JsonObject(await answered(ApiClient.user.post(path, { body })))
    void forgetFee(project)
    publisher = merchantImId(reply.asText('mchImAccount') || project.mchUserId || '')
    const applyId = reply.asText('applyId') ?? ''
    if (userId) void reportApply(reply.asText('points') ?? undefined, applyId, userId)
    const projectId = reply.asText('actualProjectId') || project.id
    applied.emit({ id: project.id, publisher, applyId })
    return { publisher, projectId, applyId, redirectMethod: reply.asInt('applyRedirectMethod') ?? 3, contacts: parseApplyContacts(reply.get('contacts')) }
  } finally {
    banners.resumeExcept(publisher)
  }
}
export type Application = Awaited<ReturnType<typeof submitApplication>>

/** Whether the back end has refused somebody for what their profile doesn't tell yet. */
export function lacksProfile(error: unknown) {
  const { userInfo } = locator.get(AuthService)
  return error instanceof ApiException && PROFILE_REFUSALS.includes(error.code) && !(userInfo?.sex && userInfo.birthDate)
}

async function reportApply(...application: [points: string | undefined, applyId: string, userId: string]) {
  const reporter = await loadReporter().catch(() => undefined)
  await reporter?.AttributionReporter.reportApply(...application)
}
