/*
 * Maps the reply kinds `text` and `image` to their icons.
 */
import Picture from '~icons/ic/round-image'
import Text from '~icons/ic/round-notes'

export const replyIcons = { text: Text, image: Picture }
