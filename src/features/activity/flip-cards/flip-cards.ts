import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject } from '@/core/net/json-object'
import { clientRequestId } from '../rewards/client-request-id'
import { tellToReturn } from '../rewards/look-at-project'
import { showPrize, showRewardDialog } from '../rewards/show-reward-dialog'
import { TaskCenterService } from '../rewards/task-center-service'
import { TaskEvents } from '../rewards/task-events'
import ContinueFlipDialog from './ContinueFlipDialog.vue'
import type { FlipCard } from './flip-card-info'

const taskCode = 'FLIP_CARD'
/** How long a card takes to turn over, in ms. */
export const TURN = 600
/** Of the digits' positions, from 1. */
export const places = ['个', '十', '百', '千', '万', '十万']

const center = () => locator.put(TaskCenterService)
const digits = () => center().flipCards?.digits ?? []
export const nextPosition = () => digits().find(({ flipped }) => !flipped)?.position ?? 1
const flipAgain = () => `看帖子继续翻${places[nextPosition() - 1] ?? ''}位卡`

/** The cards stand as the back end has just answered, however long it takes to load them anew. */
function change(cards: (card: FlipCard) => FlipCard) {
  const { flipCards } = center()
  if (flipCards) center().change({ flipCards: { ...flipCards, digits: flipCards.digits.map(cards) } })
}

/** The first card of a round is free. For the next ones people look at posts, or take what they have; a whole round can only be taken. */
export async function openFlipCards() {
  const turned = digits().filter(({ flipped }) => flipped).length
  if (await locator.put(TaskEvents).isInDoubt(taskCode)) await exchangeFlipCards()                // the cards on the board may be those of before
  else if (!turned) await flipCard()
  else if (turned === digits().length) await exchangeFlipCards()
  else await goOn(showPrize(ContinueFlipDialog, { button: flipAgain() }))
}

/** True flips the next card after a post, false takes the coins. */
async function goOn(answer: Promise<boolean | undefined>) {
  const flips = await answer
  if (flips) await flipCard(true)
  else if (flips === false) await exchangeFlipCards()
}

/**
 * After a post, the number shows on the card alone: the post is still open.
 * A flip without an answer may have turned its card all the same, so it is owed for this card only.
 */
async function flipCard(afterPost = false) {
  const events = locator.put(TaskEvents)
  const position = nextPosition()
  const turned = await events.earn(taskCode, async () => {
    const browse = center().flipCards
    if (afterPost && !(browse && await events.watchPost(browse))) return undefined
    return () => events.ask(() => flip(position), null)
  }, `${center().flipCards?.round} ${position}`)
  if (!turned) return
  const { completed, ...shown } = turned
  change(card => card.position === position && !card.flipped ? { ...card, ...shown, flipped: true } : card)
  if (!completed && !afterPost) await new Promise(resolve => setTimeout(resolve, TURN))
  if (!events.isHere()) return                                           // the next tap goes on from here
  if (completed) await exchangeFlipCards()
  else if (afterPost) tellToReturn('翻卡成功，返回查看')
  else await goOn(showRewardDialog({ title: '恭喜你翻出数字', amount: shown.value, unit: false, button: flipAgain(), link: '立即结算' }))
}

async function flip(position: number) {
  const reply = await ApiClient.activity.post('/activity/task-center/flip-card', { body: { position, clientRequestId: clientRequestId() } })
  const { asWhole, asTruth } = new JsonObject(isObject(reply) ? reply : {})
  return { value: asWhole('value') ?? 0, reward: asWhole('reward') ?? 0, completed: asTruth('completed') }
}

/** Takes the coins of all flipped cards and begins a new round. */
async function exchangeFlipCards() {
  const amount = await locator.put(TaskEvents).earnCounted({
    taskCode, last: center().flipCards?.round ?? 0,
    count: async () => (await center().ask(taskCode)).flipCards?.round,
    payOut: async () => {
      const worth = digits().reduce((sum, { flipped, reward }) => flipped ? sum + reward : sum, 0)
      await ApiClient.activity.post('/activity/task-center/flip-card/exchange', { body: { clientRequestId: clientRequestId() }, encrypt: true })
      return worth
    },
  })
  if (!amount) return
  change(card => ({ ...card, flipped: false }))
  await locator.put(TaskEvents).show({ amount })
}
