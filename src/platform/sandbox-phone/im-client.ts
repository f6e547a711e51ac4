import {
  IM_LOGGED_IN, type Attached, type ConversationEvents, type ConversationPage, type Im, type ImConversation, type ImEvents, type ImMessage, type ImReply,
} from '../im'
import type { Stop } from '../stop'
import type { Line, LineState } from './line'

const LOGGING_IN = 2
const LOGGED_OUT = 3
const OVERTAKEN = 6208
const NO_ANSWER = 9508
const done: ImReply = { code: 0, desc: '' }

/** What has happened to an account; numbered, so that nobody misses any or hears it twice. */
export interface News {
  number: number
  message?: ImMessage
  changed?: ImConversation[]
  deleted?: string[]
  /** `changed` are all that there are: too much has happened to tell it one by one. */
  isAll?: boolean
}

/** How far a phone has heard the news, and of which cloud: one that started anew counts from the beginning. */
export interface Heard {
  cloud: string
  number: number
}

export interface Entrance {
  /** From where `missed` goes on. */
  heard: Heard
  missed: News[]
}

interface Session {
  userID: string
  userSig: string
  status: number
  heard?: Heard
  /** The conversations that the app may have on its list. */
  known: Set<string>
}

const nobody = (): Session => ({ userID: '', userSig: '', status: LOGGED_OUT, known: new Set() })

/** A phone's client of the sandbox's IM cloud. */
export class ImClient implements Im {
  private session = nobody()
  private events?: ImEvents
  private readonly told = new EventTarget()
  /** Begins the ids of all that this phone does. */
  private readonly own = `${Math.random().toString(36).slice(2)}-`
  private count = 0
  /** News of an own message comes before its answer, and is as good. */
  private readonly unanswered = new Map<string, (message: ImMessage) => void>()

  constructor(private readonly line: Line) {
    line.told<News>('im.news').listen(news => {
      if (this.session.status === IM_LOGGED_IN) this.hear(news)
    })
    line.told('im.userSigExpired').listen(() => this.expire())
    line.follow(state => void this.follow(state))
  }

  async init(_appId: number, events: ImEvents) {
    this.events = events
    this.report(this.line.state)
    return done
  }

  /** The same account again, as after an expired signature, misses nothing of what came meanwhile. */
  async login(userID: string, userSig: string) {
    const before = this.session.userID === userID ? this.session : nobody()
    const session = this.session = { ...before, userID, userSig, status: LOGGING_IN }
    const reply = await this.enter()
    if (session.status === LOGGING_IN) session.status = LOGGED_OUT
    return reply
  }

  async logout() {
    void this.ask('logout')
    this.session = nobody()
    return done
  }

  /** The account that is logged in, or "". */
  get user() {
    return this.session.status === IM_LOGGED_IN ? this.session.userID : ''
  }

  loginStatus = async () => this.session.status
  setSelfInfo = (info: { nickName: string, faceUrl?: string }) => this.change('profile', info)

  async getConversations(nextSeq: string, count: number) {
    const { known } = this.session
    const reply = await this.ask<ConversationPage>('conversations', { nextSeq, count })
    for (const { conversationID } of reply.data?.list ?? []) known.add(conversationID)
    return reply
  }

  deleteConversation = (conversationID: string) => this.change('delete', { conversationID })
  pinConversation = (conversationID: string, isPinned: boolean) => this.change('pin', { conversationID, isPinned })
  markRead = (userID: string) => this.change('read', { userID })

  onConversations(events: ConversationEvents): Stop {
    const stops = [
      this.listen<ImConversation[]>('changed', changed => events.changed(changed)),
      this.listen<string[]>('deleted', ids => events.deleted(ids)),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }

  getC2CHistory = (userID: string, count: number, lastMsgID?: string) => this.ask<ImMessage[]>('history', { userID, count, lastMsgID })

  async sendText(userID: string, text: string, attached?: Attached) {
    const id = this.nextId()
    const news = new Promise<ImReply<ImMessage>>(resolve => {
      this.unanswered.set(id, data => resolve({ ...done, data }))
    })
    const reply = await Promise.race([this.ask<ImMessage>('send', { id, userID, text, attached }), news])
    this.unanswered.delete(id)
    return reply
  }

  onMessage = (listener: (message: ImMessage) => void) => this.listen('message', listener)

  getBlacklist = () => this.ask<string[]>('blacklist')
  addToBlacklist = (userIDs: string[]) => this.change('block', { userIDs })
  removeFromBlacklist = (userIDs: string[]) => this.change('unblock', { userIDs })

  /** Whoever was logged in when the line broke is logged in again, before the app hears of the connection. */
  private async follow(state: LineState) {
    const { session } = this
    if (state === 'connected' && session.status !== LOGGED_OUT) {
      const { code } = await this.enter()
      if (code && code !== NO_ANSWER && session === this.session) this.expire()
    }
    if (state === this.line.state) this.report(state)
  }

  private report(state: LineState) {
    if (state === 'connecting') this.events?.onConnecting()
    if (state === 'connected') this.events?.onConnectSuccess()
    if (state === 'broken') this.events?.onConnectFailed(NO_ANSWER, 'no connection')
  }

  private expire() {
    if (this.session.status !== IM_LOGGED_IN) return
    this.session.status = LOGGED_OUT
    this.events?.onUserSigExpired()
  }

  private async enter(): Promise<ImReply> {
    const { session } = this
    const { userID, userSig, heard } = session
    const { data, ...reply } = await this.ask<Entrance>('login', { userID, userSig, heard })
    if (session !== this.session) return { code: OVERTAKEN, desc: 'overtaken by another login' }
    if (!data) return reply
    session.status = IM_LOGGED_IN
    if (session.heard?.cloud !== data.heard.cloud) session.heard = data.heard
    for (const news of data.missed) this.hear(news)
    return reply
  }

  private hear({ number, message, changed, deleted, isAll }: News) {
    const { heard, known } = this.session
    if (!heard || number <= heard.number) return
    heard.number = number

    if (message) {
      const answer = this.unanswered.get(message.msgID)
      if (answer) answer(message)
      else this.tell('message', message)
    }
    if (isAll) {
      const present = new Set(changed!.map(({ conversationID }) => conversationID))
      deleted = [...known].filter(id => !present.has(id))
    }
    for (const { conversationID } of changed ?? []) known.add(conversationID)
    for (const id of deleted ?? []) known.delete(id)
    if (changed?.length) this.tell('changed', changed)
    if (deleted?.length) this.tell('deleted', deleted)
  }

  private nextId() {
    return this.own + ++this.count
  }

  /** The id lets the cloud do it once, however often it is asked. */
  private change(name: string, data: object) {
    return this.ask(name, { id: this.nextId(), ...data })
  }

  private ask<T>(name: string, data?: object): Promise<ImReply<T>> {
    return this.line.ask<ImReply<T>>(`im.${name}`, { as: this.session.userID, ...data })
      .catch((error: Error) => ({ code: NO_ANSWER, desc: error.message }))
  }

  private listen<T>(name: string, listener: (value: T) => void): Stop {
    const hear = (event: Event) => listener((event as CustomEvent<T>).detail)
    this.told.addEventListener(name, hear)
    return () => this.told.removeEventListener(name, hear)
  }

  private tell(name: string, detail: unknown) {
    this.told.dispatchEvent(new CustomEvent(name, { detail }))
  }
}
