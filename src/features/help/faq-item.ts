import { JsonObject } from '@/core/net/json-object'

/** A question as a tab lists it. */
export type FaqListItem = ReturnType<typeof FaqListItem.fromJson>

export const FaqListItem = {
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    return { id: from.asId('id') ?? '0', question: from.text('question') ?? '' }
  },
}

/** A question with its answer. */
export type FaqItem = ReturnType<typeof FaqItem.fromJson>

export const FaqItem = {
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    return { question: from.text('question') ?? '', answer: from.text('answer') ?? '' }
  },
}
