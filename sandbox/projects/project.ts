import { ageOf, type Person } from '../people/people'
import type { Trade } from './trades'

export interface Contact {
  contactType: 'wechat' | 'qq' | 'phone' | 'qrcode'
  contactValue: string
  remark: string
  /** Once its publisher has looked at it. */
  id?: number
  /** One that is switched off shows to its publisher alone. */
  enabled?: boolean
}

/** What the applicant reads at once. */
export interface AutoReply {
  id: number
  replyType: 'text' | 'image'
  content: string
  enabled: boolean
}

/** Everybody finds those that are active, and only their publisher the others. */
export const Status = { waiting: 0, manualReview: 1, active: 2, delisted: 3, paused: 4, refused: 5 } as const
export type Status = typeof Status[keyof typeof Status]

/** One project. What the app reads has the name that the app reads it by. */
export interface Project {
  id: number | string
  publisher: Person
  /** What it was published as, for those from the app. */
  category?: string
  trade: Trade
  status: Status
  /** Why it was refused. */
  auditRemark?: string
  /** A free project that has had all the views it gets. */
  currentLimiting?: 1
  title: string
  description: string
  descriptionImage?: string
  tags: string[]
  displayPrice: string
  displayPriceUnit: string
  coverUrls: string[]
  images: string[]
  /** What an application costs the publisher: 1 nothing, 2 nothing thanks to a top card, 3 points, 4 one of the applications that they have bought. */
  deductionType: 1 | 2 | 3 | 4
  /** Where an application leads: 1 to the contacts, 2 and 3 to the chat. */
  applyRedirectMethod: 1 | 2 | 3
  contacts: Contact[]
  autoReplies?: AutoReply[]
  regions?: object[]
  /** Lists begin with the highest; each project has its own. */
  score: number
  viewers: number

  isTop?: 1
  topTitle?: string
  topColor?: string
  directSignupEnabled?: 1
  slideApplyEnabled?: 1
  needPaymentVerify?: 1
  paymentVerifyAmount?: number
  genderRequirement?: '男' | '女'
  ageMin?: number
  ageMax?: number
  /** 2 is one long picture, 3 a web page. */
  jumpType?: 2 | 3
  publishType?: 2
  itemUsage?: { type: number, label: string }
  /** How many pictures an applicant sends, and whether they install something, before the work is done. */
  sendImageCompletionCount?: number
  sendSoftwareCompletionCount?: number

  /** Stands in a list still, but opens no more. */
  gone?: boolean
  /** The publisher has turned this person's earlier application down; a new one may be sent. */
  failMessage?: string
  /** What every application is refused with. */
  refusal?: string
  /** Stands only in the category of projects to try things with. */
  trial?: boolean
}

/** The ways to reach its publisher that others may see. */
export const openContacts = ({ contacts }: Project) => contacts.filter(contact => contact?.enabled !== false)

/** What one gets for it, where its publisher says so. */
export const payOf = ({ displayPrice, displayPriceUnit }: Project) => displayPrice && `${displayPrice}/${displayPriceUnit}`

/** Whether somebody may take part in it; what is not known of a person speaks for them. */
export function suits({ genderRequirement, ageMin, ageMax }: Project, person: Person | undefined) {
  const sex = person?.sex && (person.sex === 1 ? '男' : '女')
  if (genderRequirement && sex && genderRequirement !== sex) return false
  const age = ageMin || ageMax ? ageOf(person) : undefined
  return !age || age >= (ageMin ?? 0) && age <= (ageMax ?? Infinity)
}
