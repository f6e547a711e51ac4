/*
 * Serves and changes what the signed-in person has told about themselves, for the user and the
 * merchant side. Both sides share one way of building the reply and one way of writing changes
 * straight onto the person object, so a change shows in the next reply. Merchants also get their
 * publishing state, and may replace the download page and picture, which are kept here and not on
 * the person.
 */
import type { Call, Servers } from '../endpoint'
import { canFreePublish } from '../publishing/publish'
import { Refusal } from '../refusal'
import { appDownload } from './app-download'

const profile = ({ me, world: { im } }: Call) => ({
  userId: me.id,
  username: me.phone,
  userType: 'USER',
  status: 1,
  extra: {
    nickname: me.nickname, avatar: me.avatar, phone: me.phone, userCode: `U${me.id}`, name: me.name,
    sex: me.sex, birthDate: me.birthDate, identityTag: me.identityTag, wechatId: me.wechatId, wechatQrCodes: me.wechatQrCodes, imUserId: `app_${me.id}`, imUserSig: im.signature(`app_${me.id}`),
  },
})

const identityTypes = ['学生', '上班族', '自由职业', '宝妈', '退休人员', '线上兼职', '周末兼职', '长期合作']

/** What somebody may say of themselves. The age follows from the birth date, whatever the app has worked out. */
const changeable = {
  name: 'text?', nickname: 'text?', avatar: 'text?', sex: 'int?', identityTag: 'text?', birthDate: 'text?', age: 'int?', wechatId: 'text?', wechatQrCodes: 'text?',
} as const

/**
 * The age is taken out of the body so that it is never stored. The merchant route sends only a
 * nickname and avatar through here, so every check must let missing fields pass.
 */
function change({ me, body: { age, ...said } }: Call) {
  if (said.name?.trim() === '') throw new Refusal(400, '请输入姓名')
  // Accepts "1998" and "1998-05-21", but not "1998-5-21".
  if (said.birthDate && !/^\d{4}(-\d\d-\d\d)?$/.test(said.birthDate)) throw new Refusal(400, '出生年份有误')
  Object.assign(me, said)
}

/** Who somebody is. */
export function profiles({ user, merchant, world }: Servers) {
  const as = 'merchant'
  user('GET', '/app/auth/userinfo', { as: 'user' }, profile)
  user('PUT', '/app/user/profile', { as: 'user', body: changeable }, change)
  user('GET', '/app/user/identity/types', { as: 'user' }, () => identityTypes)
  merchant('GET', '/merchant/auth/userinfo', { as }, call => {
    // Without an entry for this phone, the spread below adds neither of the two fields.
    const topCardExpireTime = world.endingTopCards.get(call.me.phone)
    return { ...profile(call), canFreePublish: canFreePublish(call), ...topCardExpireTime && { topCardExpireTime, topCardExpireTimeExpired: true } }
  })
  merchant('PUT', '/merchant/profile', { as, body: { nickname: 'text?', avatar: 'text?' } }, change)

  /** What merchants have put in the place of the usual page and picture, by their id. */
  const ownDownloads = new Map<number, object>()
  // The merchant's own addresses are spread last, so they win over the usual ones from
  // appDownload.
  merchant('GET', '/merchant/profile/im-push', { as }, ({ me, origin }) => {
    const { picture, page } = appDownload(origin)
    return { imPushEnabled: 1, imPushQrcodeUrl: picture, imPushLandingUrl: page, ...ownDownloads.get(me.id) }
  })
  merchant('PUT', '/merchant/profile/im-push', { as, body: { imPushQrcodeUrl: 'text', imPushLandingUrl: 'text' } }, ({ me, body }) => void ownDownloads.set(me.id, body))
}
