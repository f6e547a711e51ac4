import type { Component } from 'vue'
import { customMessage, type CustomMessage } from '@/features/im/custom-message'
import { ElemType, type ImMessage } from '@/platform/sdks/im'

/** How a custom message is shown, where it is one of the app's cards. */
export interface CardChoice {
  view: Component
  props?: object
  /** Like what the other side has said, like what its sender has said, or alone in the middle. */
  place: 'peer' | 'sender' | 'centre'
}

/** Each message is read once. The same choice again leaves its row as it is drawn. */
export function chosenOnce(choose: (custom: CustomMessage, message: ImMessage) => CardChoice | undefined) {
  const choices = new WeakMap<ImMessage, CardChoice | undefined>()
  return (message: ImMessage): CardChoice | undefined => {
    if (message.elemType !== ElemType.custom) return undefined
    if (!choices.has(message)) {
      const custom = customMessage(message)
      choices.set(message, custom && choose(custom, message))
    }
    return choices.get(message)
  }
}

/** A card whose values couldn't be read is none. */
export const cardIn = (place: CardChoice['place'], view: Component, card: object | undefined, more?: object): CardChoice | undefined =>
  card && { place, view, props: { card, ...more } }
