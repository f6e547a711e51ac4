/*
 * Turns the named requests of one phone into calls on the account logged in there, and answers
 * each with a code, a description and perhaps data. Login and logout are handled by the connection
 * itself. Other names are looked up first among the questions, whose result becomes the data, then
 * among the changes, which answer a refusal or nothing. The account remembers the ids of changes
 * that went through, so a repeated request isn't carried out twice.
 */
import type { Body } from '../../src/platform/sandbox-phone/im-media'
import type { Heard, Profile } from '../../src/platform/sandbox-phone/im-news'
import { ElemType, ImDelay, type Attached, type ImReply } from '../../src/platform/sdks/im'
import type { Account } from './account'
import type { ImCloud } from './im-cloud'

const done: ImReply = { code: 0, desc: '' }
const refused = (code: number, desc: string): ImReply => ({ code, desc })
/**
 * "c2c_app_10003" becomes "app_10003"; an id without the prefix passes unchanged.
 */
const userIn = (conversationID: string) => conversationID.replace(/^c2c_/, '')

const questions: Record<string, (me: Account, data: any) => unknown> = {
  conversations: (me, { nextSeq, count }: { nextSeq: string, count: number }) => me.page(nextSeq, count),
  conversation: (me, { conversationID }: { conversationID: string }) => me.conversation(userIn(conversationID)),
  history: (me, { userID, count, lastMsgID }: { userID: string, count: number, lastMsgID?: string }) => me.history(userID, count, lastMsgID),
  // Copied into an array, so that later blocking doesn't alter an answer already given.
  blacklist: me => [...me.blocked],
}

/** They answer what goes wrong, if anything does. */
const changes: Record<string, (me: Account, data: any, cloud: ImCloud) => ImReply | void> = {
  profile: (me, { nickName, faceUrl }: Partial<Profile>, cloud) => cloud.setProfile(me.id, { nickName, faceUrl }),
  read: (me, { userID, until }: { userID: string, until: number }) => me.markRead(userID, until),
  receipts: (me, { msgIDs }: { msgIDs: string[] }, cloud) => cloud.takeReceipts(me.id, msgIDs),
  pin: (me, { conversationID, isPinned }: { conversationID: string, isPinned: boolean }) => {
    if (!me.change(userIn(conversationID), { isPinned })) return refused(6017, 'no such conversation')
  },
  delete: (me, { conversationID }: { conversationID: string }) => me.delete(userIn(conversationID)),
  block: (me, { userIDs }: { userIDs: string[] }) => {
    for (const id of userIDs) me.blocked.add(id)
  },
  unblock: (me, { userIDs }: { userIDs: string[] }) => {
    for (const id of userIDs) me.blocked.delete(id)
  },
  send: (me, { id, userID, body, attached }: { id: string, userID: string, body: Body, attached?: Attached }, cloud) => {
    if (body.elemType === ElemType.text && !body.text) return refused(6017, '6017|消息是空的')
    if (userID === me.id || !cloud.exists(userID)) return refused(20003, '20003|对方账号不存在')
    // The request's id becomes the message's id, by which ask finds the message when the request
    // is repeated.
    const reply = cloud.send(me.id, userID, body, attached, { msgID: id })
    if (reply.data) cloud.onWritten?.(reply.data)
    return reply
  },
  revoke: (me, { msgID }: { msgID: string }, cloud) => cloud.revoke(me.id, msgID),
}

/** One phone at the cloud, where one account at a time is logged in. It answers at once, so that answers and news keep their order. */
export class ImConnection {
  private account?: Account

  constructor(private readonly cloud: ImCloud, readonly tell: (name: string, data?: unknown) => void) {}

  ask(name: string, data: any): ImReply {
    if (name === 'login') return this.login(data)
    const me = this.account
    // A question from before a change of account must not be answered for the next one.
    if (!me || me.id !== data.as) return refused(ImDelay.notLoggedIn, 'not logged in')
    if (name === 'logout') {
      this.leave()
      return done
    }
    // Questions aren't remembered in made, so asking again reads afresh.
    if (questions[name]) return { ...done, data: questions[name](me, data) }
    if (!changes[name]) return refused(6017, `${name} is unknown`)
    // A repeated change is answered with code 0 and not run again. After a send, the data is the
    // message stored under that id.
    if (me.made.has(data.id)) return { ...done, data: me.message(data.id) }
    const answer = changes[name](me, data, this.cloud) ?? done
    // A refused change isn't remembered, so it can be tried again with the same id.
    if (!answer.code) me.made.add(data.id)
    return answer
  }

  leave() {
    this.account?.phones.delete(this)
    this.account = undefined
  }

  /** The signature has run out. */
  expire() {
    // Leaves first, so a request made on hearing the news already finds nobody logged in.
    this.leave()
    this.tell('userSigExpired')
  }

  private login({ userID, userSig, heard }: { userID: string, userSig: string, heard?: Heard }): ImReply {
    // The former account is left before the signature is checked, so a failed login leaves nobody
    // logged in.
    this.leave()
    if (userSig !== this.cloud.signature(userID)) return refused(70003, 'wrong signature')
    this.account = this.cloud.account(userID)
    this.account.phones.add(this)
    return { ...done, data: this.account.enter(heard) }
  }
}
