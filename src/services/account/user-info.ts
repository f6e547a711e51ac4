import { JsonObject } from '@/core/net/json-object'

/** The token pair that a login, a switch or a refresh answers. */
export type LoginToken = ReturnType<typeof LoginToken.fromJson>

export const LoginToken = {
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    return { accessToken: from.text('accessToken') ?? '', refreshToken: from.text('refreshToken') ?? '' }
  },
}

/** Strict: one value of another kind fails the whole profile. */
function fromJson(json: unknown) {
  const from = new JsonObject(json)
  const extra = from.object('extra', inner => inner)
  /** What stands in `extra` wins over the top level. */
  const where = (key: string) => extra && extra.get(key) !== null ? extra : from
  const text = (key: string) => where(key).text(key)

  const id = from.get('userId') ?? from.get('id') ?? ''
  if (!['string', 'number', 'bigint'].includes(typeof id)) throw new TypeError('userId is neither text nor number')
  return {
    userId: String(id),
    username: from.text('username'),
    nickname: text('nickname'),
    avatar: text('avatar'),
    phone: text('phone') ?? '',
    userCode: text('userCode'),
    userType: from.text('userType'),
    status: from.int('status'),
    name: text('name'),
    sex: where('sex').int('sex'),
    identityTag: text('identityTag'),
    birthDate: text('birthDate'),
    wechatId: text('wechatId'),
    wechatQrCodes: text('wechatQrCodes'),
    imUserSig: text('imUserSig'),
    imUserId: text('imUserId'),
    canFreePublish: where('canFreePublish').bool('canFreePublish') ?? false,
    topCardExpireTime: from.text('topCardExpireTime') ?? '',
    topCardExpireTimeExpired: from.bool('topCardExpireTimeExpired') ?? false,
  }
}

/** The signed-in person's profile. */
export type UserInfo = ReturnType<typeof fromJson>

export const UserInfo = {
  fromJson,

  /** What others call the person. */
  shownName: (info: Partial<Pick<UserInfo, 'name' | 'nickname'>> | null | undefined) => info?.name || info?.nickname || '',

  /** What is stored of it. */
  toJson({ canFreePublish, topCardExpireTime, topCardExpireTimeExpired, ...kept }: UserInfo) {
    return kept
  },
}
