import { JsonObject } from '@/core/net/json-object'

/** A project that is recommended, or that the user has applied to. */
export interface ProjectCardData {
  jobId: string
  title: string
  description: string
  /** What stands above the project: a title and a text. */
  msgTitle: string
  msgDesc: string
}

/** A publisher's contact. */
export interface BizCardData {
  /** "wechat", "phone", "qq", "qrcode" with a picture's address as its `bizData`, or any other word. */
  bizTitle: string
  msgTitle: string
  bizData: string
}

/** A contact that shows when the user asks for it. */
export interface ContactCardData {
  tip: string
  contactInfo: string
}

/** What has come of an application. */
export interface ApplicationCardData {
  jobTitle: string
  salary: string
  employerName: string
  employerAvatar: string
  isVerified: boolean
  /** "success", or any other word. */
  status: string
  failReason: string
}

/** An app that a merchant wants to be installed. */
export interface AppDownloadData {
  /** The page that it comes from. */
  bizId: string
  /** The picture of a QR code that leads there. */
  bizDesc: string
  /** What stands on the button. */
  msgTitle: string
}

/** How a merchant can reach a user. */
export interface ContactDetailsData {
  msgTitle: string
  phone: string
  /** One picture's address. */
  qrCodes: string
}

type Fields = Record<string, unknown> | undefined

/** Others write the cards: where a value is of a kind that it can't be, there is none. */
const reader = <T>(read: (from: JsonObject) => T) => (fields: Fields): T | undefined => {
  try {
    return read(new JsonObject(fields))
  } catch {
    return undefined
  }
}

/** Of these kinds any value will do, in its text form. */
const texts = <Key extends string>(...keys: Key[]) =>
  reader(({ asText }) => Object.fromEntries(keys.map(key => [key, asText(key) ?? ''])) as Record<Key, string>)

export const pushedProject = reader<ProjectCardData>(({ text, asText }) => ({
  jobId: asText('bizId') ?? '',
  title: text('bizTitle') ?? '',
  description: text('bizDesc') ?? '',
  msgTitle: text('msgTitle') ?? '',
  msgDesc: text('msgDesc') ?? '',
}))

export const jobCard = reader<ProjectCardData>(({ text }) => ({
  jobId: text('jobId') ?? '',
  title: text('title') ?? '',
  description: text('description') ?? '',
  msgTitle: '',
  msgDesc: '',
}))

export const contactCard = reader<ContactCardData>(({ text }) => ({
  tip: text('tip') ?? '点击下方按钮获取商家联系方式',
  contactInfo: text('contactInfo') ?? '',
}))

export const applicationCard = reader<ApplicationCardData>(({ text, bool }) => ({
  jobTitle: text('jobTitle') ?? '',
  salary: text('salary') ?? '',
  employerName: text('employerName') ?? '',
  employerAvatar: text('employerAvatar') ?? '',
  isVerified: bool('isVerified') ?? false,
  status: text('status') ?? 'success',
  failReason: text('failReason') ?? '',
}))

export const bizCard = texts('bizTitle', 'msgTitle', 'bizData')
export const appDownload = texts('bizId', 'bizDesc', 'msgTitle')
export const contactDetails = texts('msgTitle', 'phone', 'qrCodes')
