/*
 * Makes the short text of a message banner: the message's own text cut to length, or a label for
 * its kind.
 */
import { truncateWithEllipsis } from '@/core/utils/truncate-with-ellipsis'
import type { ImMessage } from '@/platform/sdks/im'
import { kindNames } from '../last-message-summary'

const MOST_CHARACTERS = 30

export const messagePreviewText = ({ text, elemType }: Pick<ImMessage, 'text' | 'elemType'>) =>
  text === undefined ? kindNames[elemType] ?? '[消息]' : truncateWithEllipsis(text, MOST_CHARACTERS)
