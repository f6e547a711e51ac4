export type Identity = 'user' | 'merchant'

export interface Person {
  id: number
  phone: string
  password: string
  nickname: string
  name: string
  sex: 1 | 2 | null
  birthDate: string | null
  avatar: string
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

export function ageOf({ birthDate }: Partial<Person> = {}) {
  if (!birthDate) return undefined
  const [day, born] = [new Date(), new Date(birthDate)]
  const hadBirthday = day.getMonth() * 31 + day.getDate() >= born.getMonth() * 31 + born.getDate()
  return day.getFullYear() - born.getFullYear() - (hadBirthday ? 0 : 1)
}
