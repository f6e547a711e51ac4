export type Identity = 'user' | 'merchant'

export interface Person {
  id: number
  phone: string
  password: string
  nickname: string
  name: string
  sex: 1 | 2 | null
  /** A day, or the year alone. */
  birthDate: string | null
  avatar: string
  /** What kind of work they look for. */
  identityTag: string
  /** Several in one text, with commas between them. */
  wechatId: string
  wechatQrCodes: string
  /** What a business deals in, drawn on its avatar. Ordinary people have none, and may publish all the same. */
  business?: string
  /** The account has been deleted; what others have seen of it stays. */
  isGone?: true
}

export interface BlockedParty {
  blockedUserType: 'APP_USER' | 'MERCHANT'
  blockedUserId: number | string
}

export interface BlockedRecord extends BlockedParty {
  id: number
  blockedImAccount: string
  blockedName: string
  blockedAvatar: string
}

/** Somebody whose year alone is known counts as born on its first day. */
export function ageOf({ birthDate }: Partial<Person> = {}) {
  if (!birthDate) return undefined
  const [year, month = 1, day = 1] = birthDate.split('-').map(Number) as [number, number?, number?]
  const today = new Date()
  const hadBirthday = (today.getMonth() + 1) * 31 + today.getDate() >= month * 31 + day
  return today.getFullYear() - year - (hadBirthday ? 0 : 1)
}
