import { JsonObject } from '@/core/net/json-object'
import { isMerchantIdentity } from '@/services/account/identity'

/** A text or a picture that goes into a chat with one tap. */
export interface QuickPhrase {
  id: string
  /** The words, or the picture's address. */
  content: string
  isImage: boolean
  /** Comes from the service, for everybody, and cannot be deleted. */
  isSystem: boolean
}

export const QuickPhrase = {
  fromMap(json: unknown): QuickPhrase {
    const from = new JsonObject(json)
    return {
      id: from.asText('id') ?? '',
      content: from.asText('content') ?? '',
      isImage: from.asText('contentType') === 'image',
      isSystem: ['', '0'].includes(from.asText('userId') ?? ''),
    }
  },
}

/** Merchants see the pictures fill their boxes, users see them whole. */
export const pictureFit = () => isMerchantIdentity() ? 'cover' : 'contain'
