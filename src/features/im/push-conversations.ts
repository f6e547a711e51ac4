import { computed, shallowRef, type Ref } from 'vue'
import { isPushCard, PushCardPoller, type PushCard } from '@/app/push-card-poller'
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { isObject, textOf } from '@/core/net/json-object'
import { StorageUtil } from '@/core/storage/storage-util'
import { AuthService } from '@/features/auth/auth-service'
import { openedChat } from '@/features/chat/open-chat'
import { platform } from '@/platform'
import type { ImConversation } from '@/platform/im'
import { objectIn } from './attached-data'
import { isAdministrator, isCustomerServiceId } from './im-accounts'
import { bizIdOf, distinct, pushCardBizIdOf, pushConversationId, pushedConversation, type Pushed } from './push-cards'

/** How many of a conversation's newest messages are looked through for cards. */
const CHECKED = 30

/** Recommended projects as conversations, and which of them have been seen. */
export class PushConversations extends Controller {
  private readonly auth = locator.get(AuthService)
  private isVisitor = !this.auth.isCurrentIdentityLoggedIn
  private pushDataMap: ReadonlyMap<string, Pushed> = new Map()
  /** Opened or deleted, and without a new card since. */
  private dismissedConversationIds: ReadonlySet<string> = new Set()
  private readBizIds: ReadonlySet<string> = new Set(textsIn('read_push_biz_ids'))
  private openedConversationId = ''
  private readonly unreadCounts = new WeakMap<ImConversation, Ref<number>>()

  override onInit() {
    if (this.isVisitor) this._restorePushConversations()
    this.on(locator.put(PushCardPoller).pushCards, card => {
      if (this.isVisitor) this.insertPush(card)
    })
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

  private readonly conversations = computed(() => [...this.pushDataMap].map(([id, pushed]) => {
    const unread = this.dismissedConversationIds.has(id) ? [] : pushed.cards.filter(card => !this.isRead(card))
    return pushedConversation(id, pushed, unread.length)
  }))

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
    if (isCustomerServiceId(textOf(card.userId ?? ''))) return
    const id = pushConversationId(card)
    const known = this.pushDataMap.get(id)
    const wasDeleted = !known && this.dismissedConversationIds.has(id)
    const cards = distinct([...known?.cards ?? [], card])
    if (cards.length === known?.cards.length || wasDeleted && this.isRead(card)) return

    this.put(id, { ...known, cards, time: now() })
    if (!this._deliverPushToOpenChat(id) && !this.isRead(card)) this.dismissedConversationIds = without(this.dismissedConversationIds, id)
    this.save()
  }

  /** Whoever is in the conversation sees a new card there at once. */
  private _deliverPushToOpenChat(id: string) {
    const chat = id === this.openedConversationId && openedChat()
    if (!chat) return false
    chat.cards = this.cardsOf(id)!
    this.markRead(id)
    return true
  }

  enterDetail(conversationID: string) {
    this.openedConversationId = conversationID
    this.markRead(conversationID)
    this.save()
  }

  leaveDetail() {
    this.openedConversationId = ''
  }

  /** It stays away until its sender recommends something new. */
  deleteConversation(conversationID: string) {
    this.markRead(conversationID)
    this.pushDataMap = new Map([...this.pushDataMap].filter(([id]) => id !== conversationID))
    this.save()
  }

  /** For this run. */
  pinConversation(conversationID: string) {
    const pushed = this.pushDataMap.get(conversationID)
    if (pushed) this.put(conversationID, { ...pushed, isPinned: !pushed.isPinned })
  }

  private put(id: string, pushed: Pushed) {
    this.pushDataMap = new Map(this.pushDataMap).set(id, pushed)
  }

  private markRead(id: string) {
    this.readBizIds = without(new Set([...this.readBizIds, ...this.cardsOf(id)?.map(bizIdOf) ?? []]), '')
    this.dismissedConversationIds = new Set([...this.dismissedConversationIds, id])
  }

  private save() {
    const cards = Object.fromEntries([...this.pushDataMap].map(([id, pushed]) => [id, pushed.cards]))
    void StorageUtil.setString('push_conversations', textOf(cards))
    void StorageUtil.setString('dismissed_conversations', textOf([...this.dismissedConversationIds]))
    void StorageUtil.setString('read_push_biz_ids', textOf([...this.readBizIds]))
  }

  private _restorePushConversations() {
    this.dismissedConversationIds = new Set(textsIn('dismissed_conversations'))
    const stored = storedValue('push_conversations')
    for (const [id, list] of Object.entries(isObject(stored) ? stored : {})) {
      const cards = distinct(Array.isArray(list) ? list.filter(isPushCard) : [])
      if (cards.length) this.put(id, { cards, time: now() })
    }
  }

  /** The visitor's conversations go; what they have seen stays seen. */
  private clearPushConvs() {
    Object.assign(this, { pushDataMap: new Map(), dismissedConversationIds: new Set(), openedConversationId: '' })
    void StorageUtil.remove('push_conversations')
    void StorageUtil.remove('dismissed_conversations')
  }

  private clearAllPushData() {
    this.clearPushConvs()
    this.readBizIds = new Set()
    void StorageUtil.remove('read_push_biz_ids')
  }

  /** How much of a conversation is unread, without the cards that have been seen elsewhere. */
  unreadIn(row: ImConversation) {
    if (!row.unreadCount || !this.readBizIds.size || !isAdministrator(row.userID)) return row.unreadCount
    const known = this.unreadCounts.get(row)
    if (known) return known.value
    // Until the messages are here, the cards that have been seen are taken for the unread ones.
    const count = shallowRef(Math.max(0, row.unreadCount - this.readBizIds.size))
    this.unreadCounts.set(row, count)
    void this.countUnread(row, count)
    return count.value
  }

  private async countUnread({ userID, unreadCount }: ImConversation, count: Ref<number>) {
    const { data = [] } = await platform.im.getC2CHistory(userID, CHECKED)
    const checked = data.filter(({ isSelf }) => !isSelf).slice(0, unreadCount)
    const unseen = checked.filter(message => !this.readBizIds.has(pushCardBizIdOf(message)))
    if (checked.length) count.value = unseen.length === checked.length ? unreadCount : unseen.length
  }
}

const now = () => Math.floor(Date.now() / 1000)
const without = (texts: ReadonlySet<string>, text: string) => new Set([...texts].filter(other => other !== text))

/** What an earlier run has stored as JSON, or nothing. */
function storedValue(key: string): unknown {
  try {
    return objectIn(`{"value":${StorageUtil.getString(key)}}`)?.value
  } catch {
    return undefined
  }
}

function textsIn(key: string): string[] {
  const value = storedValue(key)
  return Array.isArray(value) ? value.map(textOf) : []
}
