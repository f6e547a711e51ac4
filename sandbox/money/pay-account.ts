import type { Person } from '../people/people'
import type { Platform } from './orders'

/** An account at WeChat or Alipay that a user has bound to theirs. */
export interface PayAccount {
  person: Person
  payPlatform: Platform
  authTime: number
  /** WeChat asks its user about each payout, or once for all of them. */
  transfers?: {
    packageInfo: string
    /** In WeChat, whether or not the back end has heard of it. */
    areAllowed?: boolean
    areKnown?: boolean
  }
}
