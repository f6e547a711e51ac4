/*
 * Keeps one account logged in over a line to the sandbox's cloud, and turns what comes back into
 * the replies and events of `Im`. Requests leave through `ask`, or through `change` where an id
 * must go along. News comes in through `hear`, which adds this phone's notes and file paths to a
 * message before a listener gets it. `enter` is the one way into a session, both for `login` and
 * for a line that has come back; since a login or logout replaces the session object, `enter` and
 * `follow` compare it after waiting.
 */
import {
  IM_LOGGED_IN, ImDelay, MessageStatus, type Attached, type Content, type ConversationEvents, type ConversationPage, type Im, type ImConversation, type ImEvents,
  type ImMessage, type ImReply,
} from '../sdks/im'
import type { Stop } from '../stop'
import { ImMedia } from './im-media'
import type { Entrance, Heard, News, Profile } from './im-news'
import { ImNotes } from './im-notes'
import type { ImPhone } from './im-phone'
import type { Line, LineState } from './line'

const LOGGING_IN = 2
const LOGGED_OUT = 3
const OVERTAKEN = 6208
/** What the cloud has not numbered yet is newer than all that it has. */
const UNNUMBERED = 2 ** 52
const done: ImReply = { code: 0, desc: '' }
/** Nobody sets this clock. */
const running = () => performance.now() / 1000
/** A refusal begins with its code and "|". */
const failed = ({ message }: Error): ImReply<never> => ({ code: Number(/^\d+(?=\|)/.exec(message)?.[0] ?? ImDelay.noAnswer), desc: message })

/**
 * `heard` is missing until the first entrance, and `hear` drops all news until then.
 */
interface Session {
  userID: string
  userSig: string
  status: number
  self: Profile
  heard?: Heard
  /** The conversations that the app may have on its list. */
  known: Set<string>
  /** The cloud's number of the newest message that has come. */
  newest: number
}

const nobody = (): Session => ({ userID: '', userSig: '', status: LOGGED_OUT, self: { nickName: '', faceUrl: '' }, known: new Set(), newest: 0 })

/** A phone's client of the sandbox's IM cloud. */
export class ImClient implements Im {
  /**
   * Replaced as a whole, never reset in place: code that still waits holds the old object and can
   * tell that it has been overtaken.
   */
  private session = nobody()
  private events?: ImEvents
  private readonly told = new EventTarget()
  /** Begins the ids of all that this phone does. */
  private readonly own = `${Math.random().toString(36).slice(2)}-`
  /**
   * Counts ids and also orders unsent messages, so it must only rise.
   */
  private count = 0
  /** The cloud's time when this page's clock began to run. */
  private began = 0
  /** News of an own message comes before its answer, and is as good. */
  private readonly unanswered = new Map<string, (message: ImMessage) => void>()
  private readonly media: ImMedia
  private readonly notes: ImNotes

  constructor(private readonly line: Line, phone: ImPhone) {
    this.media = new ImMedia(phone)
    this.notes = new ImNotes(phone.store)
    line.told<News>('im.news').listen(news => {
      if (this.session.status === IM_LOGGED_IN) this.hear(news)
    })
    line.told('im.userSigExpired').listen(() => this.expire())
    line.follow(state => void this.follow(state))
  }

  async init(_appId: number, events: ImEvents) {
    // The line may have changed its state before there were any events to tell, so the present
    // state is reported once here.
    this.events = events
    this.report(this.line.state)
    return done
  }

  /** The same account again, as after an expired signature, misses nothing of what came meanwhile. */
  async login(userID: string, userSig: string) {
    // The copy keeps `heard`, `known` and `newest` for the same account, yet is a new object, so
    // an entrance still under way for the old one ends as overtaken. Another account starts from
    // nothing.
    const before = this.session.userID === userID ? this.session : nobody()
    const session = this.session = { ...before, userID, userSig, status: LOGGING_IN }
    const reply = await this.enter()
    // Still logging in after the answer means that the entrance failed. This looks at its own
    // session, so a newer login keeps its status.
    if (session.status === LOGGING_IN) session.status = LOGGED_OUT
    return reply
  }

  async logout() {
    // Asked before the session is emptied, because `ask` reads the account's id at once.
    void this.ask('logout')
    this.session = nobody()
    return done
  }

  /** The account that is logged in, or "". */
  get user() {
    return this.session.status === IM_LOGGED_IN ? this.session.userID : ''
  }

  /** Whoever asks needs the cloud now. */
  async loginStatus() {
    this.line.connect()
    return this.session.status
  }

  serverTime = async () => this.time

  private get time() {
    // Stays 0 until the first entrance. Later, with `began` at 980 and a page clock of 25.7, it
    // gives 1005.
    return this.began && Math.floor(this.began + running())
  }

  async setSelfInfo({ nickName, faceUrl = this.session.self.faceUrl }: { nickName: string, faceUrl?: string }) {
    // Set before the cloud answers, so that the next created message already carries the new name;
    // without a new face the present one stays.
    this.session.self = { nickName, faceUrl }
    return this.change('profile', { nickName, faceUrl })
  }

  async getConversations(nextSeq: string, count: number) {
    // A page's conversations must become known, or a later full list could not tell which of them
    // are gone.
    const reply = await this.ask<ConversationPage>('conversations', { nextSeq, count })
    this.know(reply.data?.list)
    return reply
  }

  async getConversation(conversationID: string) {
    const reply = await this.ask<ImConversation>('conversation', { conversationID })
    if (reply.data) this.know([reply.data])
    return reply
  }

  deleteConversation = (conversationID: string) => this.change('delete', { conversationID })
  pinConversation = (conversationID: string, isPinned: boolean) => this.change('pin', { conversationID, isPinned })
  sendReadReceipts = (msgIDs: readonly string[]) => this.change('receipts', { msgIDs })
  /**
   * `until` is the highest number seen in any conversation, not just in this one.
   */
  markRead = (userID: string) => this.change('read', { userID, until: this.session.newest })

  onConversations(events: ConversationEvents): Stop {
    const stops = [
      this.listen<ImConversation[]>('changed', changed => events.changed(changed)),
      this.listen<string[]>('deleted', ids => events.deleted(ids)),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }

  async getC2CHistory(userID: string, count: number, lastMsgID?: string) {
    const reply = await this.ask<ImMessage[]>('history', { userID, count, lastMsgID })
    for (const message of reply.data ?? []) this.complete(message)
    return reply
  }

  async createMessage(content: Content): Promise<ImReply<ImMessage>> {
    const { userID: sender, self } = this.session
    if (!sender) return { code: ImDelay.notLoggedIn, desc: 'not logged in' }
    const msgID = this.nextId()
    // The first id makes this 2 ** 52 + 1, the next 2 ** 52 + 2: own messages keep their order
    // behind all numbered ones, and the sums stay exact below 2 ** 53.
    const seq = UNNUMBERED + this.count
    try {
      const body = await this.media.compose(content)
      const data: ImMessage = {
        msgID, timestamp: this.time, seq, sender, ...self, userID: '', isSelf: true, status: MessageStatus.sending, ...body,
        isPeerRead: false, localCustomData: '', cloudCustomData: '',
      }
      return { ...done, data }
    } catch (error) {
      return failed(error as Error)
    }
  }

  /** In the name of who has created it, even if somebody else is logged in once its files are up. */
  async send(message: ImMessage, userID: string, attached?: Attached): Promise<ImReply<ImMessage>> {
    // `as` goes along in the data, where it overrides the account that `ask` would fill in.
    const { msgID: id, sender: as } = message
    try {
      const body = await this.media.upload(message)
      // Registered before the request leaves, since the news may come first. Whichever of the two
      // arrives earlier settles the sending.
      const news = new Promise<ImReply<ImMessage>>(resolve => {
        this.unanswered.set(id, data => resolve({ ...done, data }))
      })
      const reply = await Promise.race([this.ask<ImMessage>('send', { as, id, userID, body, attached }), news])
      // From here on, news of this message goes to the listeners like any other. That matters
      // after a request without an answer, whose message may still turn up.
      this.unanswered.delete(id)
      if (reply.data) this.complete(reply.data)
      return reply
    } catch (error) {
      return failed(error as Error)
    }
  }

  revoke = (msgID: string) => this.change('revoke', { msgID })

  async setLocalCustomData(msgID: string, text: string) {
    await this.notes.write(this.session.userID, msgID, text)
    return done
  }

  async forget(userID: string) {
    await this.notes.remove(userID)
    return done
  }

  onMessage = (listener: (message: ImMessage) => void) => this.listen('message', listener)
  onRevoked = (listener: (msgID: string) => void) => this.listen('revoked', listener)
  onPeerRead = (listener: (userID: string) => void) => this.listen('peerRead', listener)

  getBlacklist = () => this.ask<string[]>('blacklist')
  addToBlacklist = (userIDs: string[]) => this.change('block', { userIDs })
  removeFromBlacklist = (userIDs: string[]) => this.change('unblock', { userIDs })

  /** Whoever was logged in when the line broke is logged in again, before the app hears of the connection. */
  private async follow(state: LineState) {
    // Taken before the wait, to see afterwards whether a login or logout has come in between.
    const { session } = this
    if (state === 'connected' && session.status !== LOGGED_OUT) {
      const { code } = await this.enter()
      // No answer says nothing about the signature, so the session stays as it is; only a refusal
      // of the session that still holds expires it.
      if (code && code !== ImDelay.noAnswer && session === this.session) this.expire()
    }
    // The line may have moved on during the entrance, and then its newer state has a report of its
    // own.
    if (state === this.line.state) this.report(state)
  }

  private report(state: LineState) {
    if (state === 'connecting') this.events?.onConnecting()
    if (state === 'connected') this.events?.onConnectSuccess()
    if (state === 'broken') this.events?.onConnectFailed(ImDelay.noAnswer, 'no connection')
  }

  private expire() {
    // Makes a second expiry silent. The session keeps its account and `heard`, from which the next
    // login goes on.
    if (this.session.status !== IM_LOGGED_IN) return
    this.session.status = LOGGED_OUT
    this.events?.onUserSigExpired()
  }

  private async enter(): Promise<ImReply> {
    const { session } = this
    const { userID, userSig, heard } = session
    const { data, ...reply } = await this.ask<Entrance>('login', { userID, userSig, heard })
    // The answer belongs to an account that has been left and must not touch the present one.
    if (session !== this.session) return { code: OVERTAKEN, desc: 'overtaken by another login' }
    if (!data) return reply
    Object.assign(session, { status: IM_LOGGED_IN, self: data.self })
    // Only the difference is kept: a cloud time of 1000 at a page clock of 20 gives 980.
    this.began = data.time - running()
    // With the same cloud the own count stays, as news may have come in during the wait. If 12 has
    // been heard and `missed` holds 11 to 13, only 13 is told. Another cloud numbers anew, so its
    // count is taken over.
    if (session.heard?.cloud !== data.heard.cloud) session.heard = data.heard
    for (const news of data.missed) this.hear(news)
    return reply
  }

  private hear({ number, message, revoked, peerRead, changed, deleted, isAll }: News) {
    const { heard, known } = this.session
    // Numbers must rise; a repeated or older one is dropped whole.
    if (!heard || number <= heard.number) return
    heard.number = number

    if (message) {
      this.complete(message)
      const answer = this.unanswered.get(message.msgID)
      // The waiting `send` gets the message as its reply, and the `message` listeners do not hear
      // of it.
      if (answer) answer(message)
      else this.tell('message', message)
    }
    if (revoked) this.tell('revoked', revoked)
    if (peerRead) this.tell('peerRead', peerRead)
    if (isAll) {
      // With a, b and c known and a full list of a and c, b counts as deleted. This must be worked
      // out before `know` adds the new ones.
      const present = new Set(changed!.map(({ conversationID }) => conversationID))
      deleted = [...known].filter(id => !present.has(id))
    }
    this.know(changed)
    for (const id of deleted ?? []) known.delete(id)
    if (changed?.length) this.tell('changed', changed)
    if (deleted?.length) this.tell('deleted', deleted)
  }

  private know(conversations: readonly ImConversation[] = []) {
    for (const { conversationID, lastMessage } of conversations) {
      this.session.known.add(conversationID)
      if (lastMessage) this.complete(lastMessage)
    }
  }

  /** Adds what only this phone knows. */
  private complete(message: ImMessage) {
    // Must see each message that comes in, because `markRead` sends this number.
    this.session.newest = Math.max(this.session.newest, message.seq)
    message.localCustomData = this.notes.of(this.session.userID).get(message.msgID) ?? ''
    this.media.addPaths(message)
  }

  private nextId() {
    return this.own + ++this.count
  }

  /** The id lets the cloud do it once, however often it is asked. */
  private change(name: string, data: object) {
    return this.ask(name, { id: this.nextId(), ...data })
  }

  private ask<T>(name: string, data?: object): Promise<ImReply<T>> {
    // A failure becomes a reply with a code, so callers check `code` or `data` and need no catch.
    // An error "6017|text" gives code 6017 and keeps the whole text as `desc`; one without a
    // leading code counts as no answer.
    return this.line.ask<ImReply<T>>(`im.${name}`, { as: this.session.userID, ...data }).catch(failed)
  }

  private listen<T>(name: string, listener: (value: T) => void): Stop {
    // The wrapper is kept in `hear` because removal needs the very same function.
    const hear = (event: Event) => listener((event as CustomEvent<T>).detail)
    this.told.addEventListener(name, hear)
    return () => this.told.removeEventListener(name, hear)
  }

  private tell(name: string, detail: unknown) {
    this.told.dispatchEvent(new CustomEvent(name, { detail }))
  }
}
