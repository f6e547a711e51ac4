import { numbered } from '@/core/paged-list'
import { isMerchantIdentity } from '@/services/account/identity'
import type { ComplaintSide } from './complaint'
import { merchantSide } from './merchant-side'
import { userSide } from './user-side'

const SIZE = 10

/** The side that is in use. */
export const complaintSide = () => isMerchantIdentity() ? merchantSide : userSide

/** Fetches a side's complaints page by page: all, or those of one status. */
export const pagesOf = (side: ComplaintSide, status = (): number | undefined => undefined) => numbered(SIZE, async (page, size) => {
  const { total, ...complaints } = await side.fetchPage(page, size, status())
  return { ...complaints, hasMore: page * size < total }
})
