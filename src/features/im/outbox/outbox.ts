import { Completer } from '@/core/completer'
import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { StorageUtil } from '@/core/storage/storage-util'
import { platform } from '@/platform'
import { ElemType, isDelay, MessageStatus, type ImMessage, type ImReply } from '@/platform/sdks/im'
import { AuthService } from '@/services/account/auth-service'
import { ZoChatService } from '@/services/im/zo-chat-service'
import { newestFirst } from '../newest-first'
import { keptMessages, pathsOf, type Unsent } from './kept-messages'
import { tellBackEnd, type Report } from './report'

const AGAIN = 3000

/**
 * Own messages from the moment in which they are written until the cloud has them: one queue for each chat, in the order of writing.
 *
 * Each is kept on the phone before it sets out. So it waits for a connection, and goes on after a restart or when its account is back;
 * as the cloud knows its id, nobody gets it twice. What the cloud refuses stays to be sent again, and lets the others pass.
 */
export class Outbox extends Controller {
  private readonly chat = locator.get(ZoChatService)
  /** The messages of all accounts that this run of the app has seen, the oldest first. */
  private all: readonly Unsent[] = []
  /** The ids of messages that have set out, and, by id, who waits to hear of them. */
  private readonly underWay = new Set<string>()
  private readonly outcomes = new Map<string, Completer<ImReply<ImMessage>>>()
  /** Other runs of the app that have messages. */
  private readonly otherRuns = new Set<string>()
  /** Tells of a message that waits, has arrived or was refused. */
  readonly moved = new Emitter<ImMessage>()

  override onInit() {
    this.own(platform.im.onMessage(message => this.arrived([message])))
    this.watch(() => [this.chat.currentUserID, this.chat.imConnected], () => {
      this.takeOver()
      this.proceed()
    }, { immediate: true })
    this.on(locator.get(AuthService).signedOut, () => {
      this.all = this.all.filter(keptMessages.has)
      void keptMessages.tidyUp()
    })
    void keptMessages.tidyUp()
  }

  /** The messages of the account in use. */
  get unsent(): readonly Unsent[] {
    return this.all.filter(({ message }) => message.sender === this.chat.currentUserID)
  }

  /** The files that messages still need, whoever has written them. */
  get files(): string[] {
    return this.all.flatMap(({ message }) => pathsOf(message))
  }

  to(userID: string): ImMessage[] {
    return this.unsent.map(({ message }) => message).filter(message => message.userID === userID)
  }

  /** Puts it at the end of its queue. The answer comes when the cloud has taken or refused it, and that may take long. */
  async send(message: ImMessage, showName: string, report?: Report): Promise<ImReply<ImMessage>> {
    const { msgID } = message
    const seq = Math.max(message.seq, (this.all.at(-1)?.message.seq ?? 0) + 1)
    const unsent = { message: { ...message, seq, status: MessageStatus.sending }, showName, report, key: keptMessages.keyOf(message) }
    const outcome = new Completer<ImReply<ImMessage>>()
    this.outcomes.set(msgID, outcome)
    this.underWay.add(msgID)
    this.all = [...this.all.filter(other => !isOf(message)(other)), unsent]
    this.moved.emit(unsent.message)
    await keptMessages.keep(unsent)
    await keptMessages.keepFiles(unsent)
    this.underWay.delete(msgID)
    this.proceed()
    return outcome.promise
  }

  /** Sends a refused message again, as the newest of all. */
  resend(message: ImMessage) {
    const { showName = '', report } = this.all.find(isOf(message)) ?? {}
    return this.send(message, showName, report)
  }

  /** The cloud has these, though perhaps its answer was lost. */
  arrived(messages: readonly ImMessage[]) {
    for (const message of messages) {
      const unsent = this.all.find(isOf(message))
      if (unsent) void this.finish(unsent, message)
    }
  }

  /** Drops a chat's messages, when the person deletes it. */
  drop(userID: string) {
    const gone = this.unsent.filter(({ message }) => message.userID === userID)
    this.all = this.all.filter(unsent => !gone.includes(unsent))
    for (const unsent of gone) void keptMessages.letGo(unsent)
  }

  /** Goes on with the messages that other runs of the app have left. */
  private takeOver() {
    const { currentUserID: account } = this.chat
    for (const run of account ? keptMessages.otherRuns(account) : []) {
      if (this.otherRuns.has(run)) continue
      this.otherRuns.add(run)
      void StorageUtil.alone(run, async () => {
        const left = await keptMessages.takeOver(account, run)
        this.otherRuns.delete(run)
        this.all = [...left, ...this.all].sort((a, b) => newestFirst(b.message, a.message))
        for (const { message } of left) this.moved.emit(message)
        this.proceed()
      })
    }
  }

  /** Sends all messages that need not wait for others. */
  private readonly proceed = () => {
    const waiting = this.unsent.filter(({ message }) => message.status === MessageStatus.sending)
    for (const [index, unsent] of waiting.entries()) {
      const isHeldUp = waiting.slice(0, index).some(earlier => holdsUp(earlier.message, unsent.message))
      if (!isHeldUp && !this.underWay.has(unsent.message.msgID)) void this.setOut(unsent)
    }
  }

  private async setOut(unsent: Unsent) {
    const { message } = unsent
    const { msgID, userID, cloudCustomData, push } = message
    this.underWay.add(msgID)
    await this.chat.ensureOnline()
    const reply = await platform.im.send(message, userID, { cloudCustomData, push })
    this.underWay.delete(msgID)
    if (message.sender !== this.chat.currentUserID) return             // asked again when the account is back
    if (reply.data) this.arrived([reply.data])
    else if (isDelay(reply.code)) this.after(AGAIN, this.proceed)
    else if (this.all.includes(unsent)) this.refuse(unsent, reply)
  }

  private async finish(unsent: Unsent, message: ImMessage) {
    this.all = this.all.filter(other => other !== unsent)
    this.moved.emit(message)
    this.settle(message.msgID, { code: 0, desc: '', data: message })
    if (unsent.report) await tellBackEnd(unsent.report)
    await keptMessages.letGo(unsent)
  }

  private refuse(unsent: Unsent, reply: ImReply<ImMessage>) {
    const refused = { ...unsent, message: { ...unsent.message, status: MessageStatus.failed } }
    this.all = this.all.map(other => other === unsent ? refused : other)
    void keptMessages.keep(refused)
    this.moved.emit(refused.message)
    this.settle(refused.message.msgID, reply)
  }

  private settle(msgID: string, reply: ImReply<ImMessage>) {
    this.outcomes.get(msgID)?.complete(reply)
    this.outcomes.delete(msgID)
    this.proceed()
  }
}

const isOf = ({ msgID }: ImMessage) => ({ message }: Unsent) => message.msgID === msgID

const isMedium = ({ elemType }: ImMessage) => elemType === ElemType.image || elemType === ElemType.video

/** Words keep their order, and so do pictures and videos. But nobody waits for an upload to say something. */
const holdsUp = (earlier: ImMessage, later: ImMessage) =>
  earlier.userID === later.userID && (!isMedium(earlier) || earlier.elemType === later.elemType)

/** Whatever the phone's clock says, what waits stands after all that has been said. What was refused stays where it was written. */
export const inPlace = (unsent: ImMessage, newest?: ImMessage): ImMessage =>
  unsent.status === MessageStatus.sending ? { ...unsent, timestamp: Math.max(unsent.timestamp, newest?.timestamp ?? 0) } : unsent
