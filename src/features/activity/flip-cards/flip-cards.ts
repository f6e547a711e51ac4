import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { isObject, JsonObject } from '@/core/net/json-object'
import { clientRequestId } from '../rewards/client-request-id'
import { showPrize, showRewardDialog } from '../rewards/show-reward-dialog'
import { TaskCenterService } from '../rewards/task-center-service'
import { TaskEvents } from '../rewards/task-events'
import ContinueFlipDialog from './ContinueFlipDialog.vue'

const taskCode = 'FLIP_CARD'
/** How long a card takes to turn over, in ms. */
export const TURN = 600
/** Of the digits' positions, from 1. */
export const places = ['个', '十', '百', '千', '万', '十万']

const info = () => locator.put(TaskCenterService).flipCards
const digits = () => info()?.digits ?? []
export const nextPosition = () => digits().find(({ flipped }) => !flipped)?.position ?? 1
const flipAgain = () => `看帖子继续翻${places[nextPosition() - 1] ?? ''}位卡`

/** The first card of a round is free. For the next ones people look at posts, or take what they have. */
export async function flipOrShowResult() {
  if (digits().some(({ flipped }) => flipped)) await goOn(showPrize(ContinueFlipDialog, { button: flipAgain() }))
  else await flipCard()
}

/** What a tap on the task does: a whole round can only be taken. */
export const openFlipCards = () => digits().length && digits().every(({ flipped }) => flipped) ? exchangeFlipCards() : flipOrShowResult()

/** True flips the next card after a post, false takes the coins. */
async function goOn(answer: Promise<boolean | undefined>) {
  const flips = await answer
  if (flips) await flipCard(true)
  else if (flips === false) await exchangeFlipCards()
}

/** After a post, the number shows on the card alone: the post is still open. */
async function flipCard(afterPost = false) {
  const events = locator.put(TaskEvents)
  const card = await events.earn(taskCode, async () => {
    const browse = info()
    if (afterPost && !(browse && await events.watchPost(browse))) return undefined
    const position = nextPosition()
    return () => events.ask(() => flip(position), null)
  })
  if (card?.completed) await exchangeFlipCards()
  else if (card && !afterPost) {
    await new Promise(resolve => setTimeout(resolve, TURN))
    await goOn(showRewardDialog({ title: '恭喜你翻出数字', amount: card.value, unit: false, button: flipAgain(), link: '立即结算' }))
  }
}

async function flip(position: number) {
  const reply = await ApiClient.activity.post('/activity/task-center/flip-card', { body: { position, clientRequestId: clientRequestId() } })
  const { asWhole, asTruth } = new JsonObject(isObject(reply) ? reply : {})
  return { value: asWhole('value') ?? 0, completed: asTruth('completed') }
}

/** Takes the coins of all flipped cards and begins a new round. */
async function exchangeFlipCards() {
  const events = locator.put(TaskEvents)
  const amount = await events.earn(taskCode, async () => {
    const worth = digits().reduce((sum, { flipped, reward }) => flipped ? sum + reward : sum, 0)
    return () => events.ask(async () => {
      await ApiClient.activity.post('/activity/task-center/flip-card/exchange', { body: { clientRequestId: clientRequestId() }, encrypt: true })
      return worth
    }, 0)
  }, 'exchange')
  if (amount) await showRewardDialog({ amount })
}
