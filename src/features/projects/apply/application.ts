import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { ApiException } from '@/core/net/api-exception'
import { idValue, writeJson } from '@/core/net/json'
import { JsonObject } from '@/core/net/json-object'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { lazily } from '@/core/utils/lazily'
import { forgetFee } from '@/features/pay/fee/run-payment-verification'
import { AuthService } from '@/services/account/auth-service'
import { merchantImId } from '@/services/account/im-id'
import { answered } from '@/services/deeds/deed'
import type { ProjectCard } from '@/services/project-card'
import type { ProjectSource } from '../project-source'
import { parseApplyContacts } from './contact-entry'

const loadReporter = lazily(() => import('@/services/analytics/attribution-reporter'))
const PROFILE_REFUSALS = [6002, 6003]
const underWay = new Set<string>()
/** The back end has taken an application, from whatever page it came. */
export const applied = new Emitter<{ id: string, publisher: string, applyId: string }>()

/** Runs `apply`, unless an application to the same project is under way, from whatever page. */
export async function onceAtATime<T>({ id }: ProjectCard, apply: () => Promise<T>): Promise<T | undefined> {
  if (underWay.has(id)) return void ToastUtil.show('正在报名，请稍候')
  underWay.add(id)
  try {
    return await apply()
  } finally {
    underWay.delete(id)
  }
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
  return error instanceof ApiException && PROFILE_REFUSALS.includes(error.code) && userInfo !== null && !(userInfo.sex && userInfo.birthDate)
}

async function reportApply(...application: [points: string | undefined, applyId: string, userId: string]) {
  const reporter = await loadReporter().catch(() => undefined)
  await reporter?.AttributionReporter.reportApply(...application)
}
