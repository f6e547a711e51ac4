import { MessageStatus, type ImMessage } from '@/platform/sdks/im'

const LONGEST = 120

/** Whoever has sent a message can take it back for two minutes. */
export const canRevoke = ({ isSelf, status, timestamp }: ImMessage) =>
  isSelf && status === MessageStatus.sent && timestamp > 0 && Math.floor(Date.now() / 1000) - timestamp <= LONGEST
