import { truncateWithEllipsis } from '@/core/utils/truncate-with-ellipsis'
import type { ImMessage } from '@/platform/im'
import { kinds } from '../last-message-summary'

const MOST_CHARACTERS = 30

export const messagePreviewText = ({ text, elemType }: Pick<ImMessage, 'text' | 'elemType'>) =>
  text === undefined ? kinds[elemType] ?? '[消息]' : truncateWithEllipsis(text, MOST_CHARACTERS)
