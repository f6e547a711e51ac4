import { isMerchantIdentity } from '@/services/account/identity'
import type { ComplaintDetail, ComplaintItem, Label } from './complaint'
import { merchantSide } from './merchant-side'
import { userSide } from './user-side'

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

  /** A page of the list, from 1, and how many complaints there are in all. */
  fetchPage(page: number, size: number, status?: number): Promise<{ items: ComplaintItem[], total: number }>
  /** Nothing when the answer holds none. */
  fetchDetail(id: string): Promise<ComplaintDetail | undefined>
  /** `images` are addresses, with commas between them. */
  reply(id: string, text: string, images?: string): Promise<unknown>
}

export const complaintSide = (): ComplaintSide => isMerchantIdentity() ? merchantSide : userSide
