import { JsonObject } from '@/core/net/json-object'

/** The token pair that a login, a switch or a refresh answers. */
export type LoginToken = ReturnType<typeof LoginToken.fromJson>

export const LoginToken = {
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    return { accessToken: from.text('accessToken') ?? '', refreshToken: from.text('refreshToken') ?? '' }
  },
}

/** Where a profile's values stand. What `extra` holds wins over the top level. */
const placesIn = (from: JsonObject) => [from.object('extra', extra => extra), from].filter(place => place !== null)

function first<T>(places: JsonObject[], read: (place: JsonObject) => T | null): T | null {
  for (const place of places) {
    const value = read(place)
    if (value !== null) return value
  }
  return null
}

/** Strict only in what the login to the IM cloud needs. Any other value that can't be read counts as absent. */
function fromJson(json: unknown) {
  const strict = placesIn(new JsonObject(json))
  const from = new JsonObject(json, true)
  const places = placesIn(from)
  const text = (key: string) => first(places, place => place.text(key))

  const id = from.get('userId') ?? from.get('id') ?? ''
  if (!['string', 'number', 'bigint'].includes(typeof id)) throw new TypeError('userId is neither text nor number')
  const info = {
    userId: String(id),
    username: from.text('username'),
    nickname: text('nickname'),
    avatar: text('avatar'),
    phone: text('phone') ?? '',
    userCode: text('userCode'),
    userType: from.text('userType'),
    status: from.int('status'),
    name: text('name'),
    sex: first(places, place => place.int('sex')),
    identityTag: text('identityTag'),
    birthDate: text('birthDate'),
    wechatId: text('wechatId'),
    wechatQrCodes: text('wechatQrCodes'),
    imUserSig: first(strict, place => place.text('imUserSig')),
    imUserId: first(strict, place => place.text('imUserId')),
    canFreePublish: first(places, place => place.bool('canFreePublish')) ?? false,
    topCardExpireTime: from.text('topCardExpireTime') ?? '',
    topCardExpireTimeExpired: from.bool('topCardExpireTimeExpired') ?? false,
  }
  const isUnread = ([key, value]: [string, unknown]) => value === null && places.some(place => place.get(key) !== null)
  /** What the back end holds, but not as this app reads it. */
  const unread: readonly string[] = Object.entries(info).filter(isUnread).map(([key]) => key)
  return { ...info, unread }
}

/** The signed-in person's profile. */
export type UserInfo = ReturnType<typeof fromJson>

export const UserInfo = {
  fromJson,

  /** What others call the person. */
  shownName: (info: Partial<Pick<UserInfo, 'name' | 'nickname'>> | null | undefined) => info?.name || info?.nickname || '',

  /** What is stored of it. */
  toJson({ canFreePublish, topCardExpireTime, topCardExpireTimeExpired, unread, ...kept }: UserInfo) {
    return kept
  },
}
