import type { ImMessage } from '@/platform/sdks/im'

/** Sorts messages; none at all is the oldest. */
export const newestFirst = (a?: ImMessage, b?: ImMessage) =>
  (b?.timestamp ?? 0) - (a?.timestamp ?? 0) || (b?.seq ?? 0) - (a?.seq ?? 0)
