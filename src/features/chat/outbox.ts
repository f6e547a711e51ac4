import { Controller } from '@/core/controller'
import { Emitter } from '@/core/emitter'
import { locator } from '@/core/locator'
import { ZoChatService } from '@/features/im/zo-chat-service'
import { platform } from '@/platform'
import { MessageStatus, type Attached, type ImMessage, type ImReply } from '@/platform/sdks/im'

/** Sends own messages. Those that the cloud has not taken outlive the page on which they were written. */
export class Outbox extends Controller {
  private readonly chat = locator.get(ZoChatService)
  private readonly unsent = new Map<string, ImMessage>()
  /** One has set out, has arrived or has failed. */
  readonly moved = new Emitter<ImMessage>()

  override onInit() {
    this.own(platform.im.onMessage(message => this.forget([message])))
  }

  async send(message: ImMessage, userID: string, attached: Attached): Promise<ImReply<ImMessage>> {
    const sending: ImMessage = { ...message, ...attached, userID, status: MessageStatus.sending }
    this.unsent.set(message.msgID, sending)
    this.moved.emit(sending)
    await this.chat.ensureOnline()
    const reply = await platform.im.send(message, userID, attached)
    if (reply.data) {
      this.forget([reply.data])
      this.moved.emit(reply.data)
    } else if (this.unsent.has(message.msgID)) {
      const failed = { ...sending, status: MessageStatus.failed }
      this.unsent.set(message.msgID, failed)
      this.moved.emit(failed)
    }
    return reply
  }

  /** The cloud has these, though perhaps its answer was lost. */
  forget(messages: readonly ImMessage[]) {
    for (const { msgID } of messages) this.unsent.delete(msgID)
  }

  /** What the account in use has for this one. */
  to(userID: string): readonly ImMessage[] {
    return [...this.unsent.values()].filter(message => message.sender === this.chat.currentUserID && message.userID === userID)
  }
}
