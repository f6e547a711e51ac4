import { JsonObject } from '@/core/net/json-object'

type Fields = Record<string, unknown> | undefined
type Read<Reader extends (fields: Fields) => unknown> = NonNullable<ReturnType<Reader>>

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

/** A project that is recommended, or that the user has applied to. */
export type ProjectCardData = Read<typeof pushedProject>
export const pushedProject = reader(({ text, asText }) => ({
  jobId: asText('bizId') ?? '',
  title: text('bizTitle') ?? '',
  description: text('bizDesc') ?? '',
  /** What stands above the project: a title and a text. */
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

/** A contact that shows when the user asks for it. */
export type ContactCardData = Read<typeof contactCard>
export const contactCard = reader(({ text }) => ({
  tip: text('tip') ?? '点击下方按钮获取商家联系方式',
  contactInfo: text('contactInfo') ?? '',
}))

/** What has come of an application. */
export type ApplicationCardData = Read<typeof applicationCard>
export const applicationCard = reader(({ text, bool }) => ({
  jobTitle: text('jobTitle') ?? '',
  salary: text('salary') ?? '',
  employerName: text('employerName') ?? '',
  employerAvatar: text('employerAvatar') ?? '',
  isVerified: bool('isVerified') ?? false,
  /** "success", or any other word. */
  status: text('status') ?? 'success',
  failReason: text('failReason') ?? '',
}))

/** A publisher's contact. `bizTitle` is "wechat", "phone", "qq", "qrcode" with a picture's address in `bizData`, or any other word. */
export type BizCardData = Read<typeof bizCard>
export const bizCard = texts('bizTitle', 'msgTitle', 'bizData')

/** An app that a merchant wants to be installed. `bizId` is its page, `bizDesc` the picture of a QR code that leads there, `msgTitle` stands on the button. */
export type AppDownloadData = Read<typeof appDownload>
export const appDownload = texts('bizId', 'bizDesc', 'msgTitle')

/** How a merchant can reach a user; `qrCodes` is one picture's address. */
export type ContactDetailsData = Read<typeof contactDetails>
export const contactDetails = texts('msgTitle', 'phone', 'qrCodes')
