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

function change({ me, body: { age, ...said } }: Call) {
  if (said.name?.trim() === '') throw new Refusal(400, '请输入姓名')
  if (said.birthDate && !/^\d{4}(-\d\d-\d\d)?$/.test(said.birthDate)) throw new Refusal(400, '出生年份有误')
  Object.assign(me, said)
}

/** Who somebody is. */
export function profiles({ user, merchant }: Servers) {
  user('GET', '/app/auth/userinfo', { as: 'user' }, profile)
  user('PUT', '/app/user/profile', { as: 'user', body: changeable }, change)
  user('GET', '/app/user/identity/types', { as: 'user' }, () => identityTypes)
  merchant('GET', '/merchant/auth/userinfo', { as: 'merchant' }, call => ({ ...profile(call), canFreePublish: canFreePublish(call) }))
  merchant('PUT', '/merchant/profile', { as: 'merchant', body: { nickname: 'text' } }, change)
  merchant('GET', '/merchant/profile/im-push', { as: 'merchant' }, ({ origin }) => {
    const { picture, page } = appDownload(origin)
    return { imPushEnabled: 1, imPushQrcodeUrl: picture, imPushLandingUrl: page }
  })
}
