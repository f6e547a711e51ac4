import { JsonObject } from '@/core/net/json-object'
import { isMerchantIdentity } from '@/services/account/identity'

/** A text or a picture that goes into a chat with one tap. */
export type QuickPhrase = ReturnType<typeof QuickPhrase.fromMap>

export const QuickPhrase = {
  fromMap(json: unknown) {
    const from = new JsonObject(json)
    return {
      id: from.asText('id') ?? '',
      /** The words, or the picture's address. */
      content: from.asText('content') ?? '',
      isImage: from.asText('contentType') === 'image',
      /** Comes from the service, for everybody, and cannot be deleted. */
      isSystem: ['', '0'].includes(from.asText('userId') ?? ''),
    }
  },
}

/** Merchants see the pictures fill their boxes, users see them whole. */
export const pictureFit = () => isMerchantIdentity() ? 'cover' : 'contain'
