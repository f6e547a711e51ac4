import type { Entries } from '@/core/paged-list'

/** Some words in a colour of their own. */
export interface Label {
  readonly text: string
  readonly color: string
}

export interface Complaint {
  /** The project's. */
  readonly title: string
  readonly description: string
  readonly status: Label
  /** Nobody answers it any more. */
  readonly isFinished: boolean
  readonly time: string
  readonly images: readonly string[]
  /** Who has complained, where it is somebody else who reads it. */
  readonly person?: string
}

/** One in a list. */
export interface ComplaintItem extends Complaint {
  readonly id: string
  readonly no: string
}

export interface ComplaintReply {
  readonly writer: Writer
  readonly text: string
  readonly time: string
  readonly images: readonly string[]
}

export interface Writer extends Label {
  /** What stands under each of their replies. */
  readonly note?: string
}

/** One with all that has been said about it, the oldest first. */
export interface ComplaintDetail extends Complaint {
  readonly replies: readonly ComplaintReply[]
}

/** Where the two sides of a complaint differ: who has filed it, and who answers for the project. */
export interface ComplaintSide {
  readonly isMerchant: boolean
  readonly detailPage: '/complaint/detail' | '/merchant/complaint/detail'
  /** What the list says when there is none. */
  readonly empty: string
  /** What stands in the place of what couldn't be loaded, and on the button beneath. */
  readonly failure: string
  readonly retry?: string
  /** The statuses by which the list can be narrowed, by their codes. */
  readonly filters?: readonly Label[]
  /** What leads to the sheet in which one replies. */
  readonly replyTitle: string
  /** Who replies here. */
  readonly writer: Writer

  /** A page of the list, from 1, and how many complaints there are in all. */
  fetchPage(page: number, size: number, status?: number): Promise<Entries<ComplaintItem> & { total: number }>
  /** Nothing when the answer holds none. */
  fetchDetail(id: string): Promise<ComplaintDetail | undefined>
  /** `images` are addresses, with commas between them. */
  reply(id: string, text: string, images?: string): Promise<unknown>
}
