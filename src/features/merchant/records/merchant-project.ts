import { shallowReactive } from 'vue'
import { asInt, JsonObject, textOf } from '@/core/net/json-object'

/** In the order of the back end's codes. */
const statuses = ['pendingReview', 'manualReview', 'active', 'delisted', 'paused', 'reviewFailed'] as const
export type ProjectStatus = typeof statuses[number]
export const projectStatusOf = (code: unknown): ProjectStatus => statuses[asInt(code) ?? 0] ?? 'pendingReview'

/** A project, as its publisher sees it. Its status is observable, because it changes while lists show it. */
export type MerchantProject = ReturnType<typeof MerchantProject.fromJson>

export const MerchantProject = {
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    const text = (key: string) => from.asText(key) ?? ''
    const labels = new JsonObject(json, true)
    const whole = (key: string) => Math.trunc(labels.number(key) ?? 0)
    return shallowReactive({
      id: text('id'),
      title: text('title'),
      description: from.asText('description') ?? text('desc'),
      status: projectStatusOf(from.get('status')),
      /** Nothing when it can't be read. */
      pricePoints: from.get('pricePoints') === null ? 0 : from.asNumber('pricePoints'),
      applyCount: whole('applyCount'),
      viewCount: whole('viewCount'),
      /** Today's exposure in the back end's words. */
      todayExp: text('todayExp'),
      /** Where an application leads. */
      applyRedirectMethod: whole('applyRedirectMethod'),
      tags: labels.list('tags')?.map(textOf) ?? [],
      createTime: text('createTime'),
      /** What an application costs: 1 nothing, 2 nothing thanks to a top card, 3 points, 4 one of those bought. */
      deductionType: from.int('deductionType') ?? 1,
      auditRemark: text('auditRemark'),
      /** 1 while a free project is shown to fewer people. */
      currentLimiting: whole('currentLimiting'),
    })
  },
}
