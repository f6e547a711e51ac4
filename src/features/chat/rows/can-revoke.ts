import { platform } from '@/platform'
import { MessageStatus, type ImMessage } from '@/platform/sdks/im'

const LONGEST = 120

/** Whoever has sent a message can take it back for two minutes, by the cloud's clock. */
export const canRevoke = async ({ isSelf, status, timestamp }: ImMessage) =>
  isSelf && status === MessageStatus.sent && timestamp > 0 && await platform.im.serverTime() - timestamp <= LONGEST
