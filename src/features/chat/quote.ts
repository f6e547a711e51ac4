import { isObject, textOf } from '@/core/net/json-object'
import { objectIn } from '@/features/im/attached-data'
import { ElemType, ImageType, type ImImage, type ImMessage } from '@/platform/sdks/im'
import { messageSummary } from './message-texts'

/** What a message answers to: its words, or the address of its picture or video. */
export interface Quote {
  type: 'text' | 'image' | 'video'
  content: string
}

/** The first kind of `types` that the picture has, else any. A size without an address doesn't count. */
export function pictureOf({ image }: ImMessage, ...types: number[]): ImImage | undefined {
  const sizes = image?.imageList.filter(({ url }) => url) ?? []
  return types.map(type => sizes.find(size => size.type === type)).find(Boolean) ?? sizes[0]
}

export function quoteOf(message: ImMessage): Quote {
  const summary = messageSummary(message)
  if (message.elemType === ElemType.image) return { type: 'image', content: pictureOf(message, ImageType.whole, ImageType.thumbnail)?.url ?? summary }
  if (message.elemType === ElemType.video) return { type: 'video', content: message.video?.url || summary }
  return { type: 'text', content: summary }
}

/** The quote in what a peer has attached. */
export function parseQuote(cloudCustomData: string): Quote | undefined {
  const quote = objectIn(cloudCustomData)?.quote
  if (!isObject(quote)) return undefined
  const [type, content] = [textOf(quote.type ?? ''), textOf(quote.content ?? '')]
  return content ? { type: type === 'image' || type === 'video' ? type : 'text', content } : undefined
}
