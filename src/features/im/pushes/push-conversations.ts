import { computed } from 'vue'
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { isObject, textOf } from '@/core/net/json-object'
import { StorageUtil } from '@/core/storage/storage-util'
import { platform } from '@/platform'
import type { ImConversation } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { isAdministrator } from '@/services/account/im-id'
import { openedChat } from '@/services/im/open-chat'
import { isPushCard, PushCardPoller, type PushCard } from '@/services/im/push-card-poller'
import { objectIn } from '../attached-data'
import { bizIdOf, distinct, pushCardBizIdOf, pushConversationId, pushedConversation, type Pushed } from './push-cards'

/** How many of a conversation's newest messages are looked through for cards. */
const CHECKED = 30

/** Recommended projects as conversations, and which of them have been seen. */
export class PushConversations extends Controller {
  private readonly auth = locator.get(AuthService)
  private isVisitor = !this.auth.isCurrentIdentityLoggedIn
  /** A deleted conversation is still here, without cards. */
  private pushDataMap: ReadonlyMap<string, Pushed> = new Map()
  private readBizIds: ReadonlySet<string> = new Set(textsIn('read_push_biz_ids'))
  /** The unread cards by conversation, as they were counted last; and the records that have been counted. */
  private unreadCounts: ReadonlyMap<string, number> = new Map()
  private readonly counted = new WeakSet<ImConversation>()

  override onInit() {
    if (this.isVisitor) this.restorePushConversations()
    const { pushCards, hasKeeper } = locator.put(PushCardPoller)
    this.on(pushCards, card => {
      if (this.isVisitor) this.insertPush(card)
    })
    hasKeeper.complete()
    this.on(this.auth.loggedIn, () => {
      if (this.isVisitor) this.clearPushConvs()
      else this.clearAllPushData()                       // another account has taken over
      this.isVisitor = false
    })
    this.on(this.auth.loggedOut, () => {
      this.clearAllPushData()
      this.isVisitor = true
    })
  }

  private readonly conversations = computed(() => [...this.pushDataMap]
    .filter(([, { cards }]) => cards.length)
    .map(([id, pushed]) => pushedConversation(id, pushed, pushed.cards.filter(card => !this.isRead(card)).length)))

  /** A visitor's, one for each sender; users get them from the IM cloud. */
  get rows(): readonly ImConversation[] {
    return this.conversations.value
  }

  cardsOf(conversationID: string): readonly PushCard[] | undefined {
    return this.pushDataMap.get(conversationID)?.cards
  }

  private isRead(card: PushCard) {
    return this.readBizIds.has(bizIdOf(card))
  }

  private insertPush(card: PushCard) {
    const id = pushConversationId(card)
    const known = this.pushDataMap.get(id)
    const cards = distinct([...known?.cards ?? [], card])
    const wasDeleted = known?.cards.length === 0
    if (cards.length === known?.cards.length || wasDeleted && this.isRead(card)) return
    this.put(id, { ...known, cards, time: now() })
    if (known) this.deliverPushToOpenChat(known.cards, cards)
    this.save()
  }

  /** Whoever is in the conversation sees a new card there at once. */
  private deliverPushToOpenChat(known: readonly PushCard[], cards: readonly PushCard[]) {
    const chat = openedChat()
    if (chat?.cards !== known) return
    chat.cards = cards
    this.markRead(cards)
  }

  enterDetail(conversationID: string) {
    this.markRead(this.cardsOf(conversationID)!)
    this.save()
  }

  /** Deletes a conversation, which stays away until its sender recommends something new. */
  deleteConversation(conversationID: string) {
    this.markRead(this.cardsOf(conversationID)!)
    this.put(conversationID, { cards: [], time: 0 })
    this.save()
  }

  /** Pins a conversation or unpins it, until the app ends. */
  pinConversation(conversationID: string) {
    const pushed = this.pushDataMap.get(conversationID)!
    this.put(conversationID, { ...pushed, isPinned: !pushed.isPinned })
  }

  private put(id: string, pushed: Pushed) {
    this.pushDataMap = new Map(this.pushDataMap).set(id, pushed)
  }

  private markRead(cards: readonly PushCard[]) {
    this.readBizIds = new Set([...this.readBizIds, ...cards.map(bizIdOf)])
  }

  private save() {
    const cards = Object.fromEntries([...this.pushDataMap].map(([id, pushed]) => [id, pushed.cards]))
    void StorageUtil.setString('push_conversations', textOf(cards))
    void StorageUtil.setString('read_push_biz_ids', textOf([...this.readBizIds]))
  }

  private restorePushConversations() {
    const stored = storedValue('push_conversations')
    for (const [id, list] of Object.entries(isObject(stored) ? stored : {})) {
      if (Array.isArray(list)) this.put(id, { cards: distinct(list.filter(isPushCard)), time: now() })
    }
  }

  /** The visitor's conversations go; what they have seen stays seen. */
  private clearPushConvs() {
    Object.assign(this, { pushDataMap: new Map(), unreadCounts: new Map() })
    void StorageUtil.remove('push_conversations')
  }

  private clearAllPushData() {
    this.clearPushConvs()
    this.readBizIds = new Set()
    void StorageUtil.remove('read_push_biz_ids')
  }

  /** How much of a conversation is unread, without the cards that have been seen elsewhere. Until that is counted anew it stays as it was. */
  unreadIn(row: ImConversation) {
    if (!row.unreadCount || !this.readBizIds.size || !isAdministrator(row.userID)) return row.unreadCount
    if (!this.counted.has(row)) void this.countUnread(row)
    return Math.min(row.unreadCount, this.unreadCounts.get(row.conversationID) ?? 0)
  }

  /** Without the messages, the cards that have been seen are taken for the unread ones. */
  private async countUnread(row: ImConversation) {
    this.counted.add(row)
    const { data = [] } = await platform.im.getC2CHistory(row.userID, CHECKED)
    const unread = data.filter(({ isSelf }) => !isSelf).slice(0, row.unreadCount)
    const seen = unread.length ? unread.filter(message => this.readBizIds.has(pushCardBizIdOf(message))).length : this.readBizIds.size
    this.unreadCounts = new Map(this.unreadCounts).set(row.conversationID, Math.max(0, row.unreadCount - seen))
  }
}

const now = () => Math.floor(Date.now() / 1000)

/** What an earlier run has stored as JSON, or nothing. */
const storedValue = (key: string) => objectIn(`{"value":${StorageUtil.getString(key)}}`)?.value

function textsIn(key: string): string[] {
  const value = storedValue(key)
  return Array.isArray(value) ? value.map(textOf) : []
}
