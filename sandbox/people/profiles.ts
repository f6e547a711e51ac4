import type { Call, Servers } from '../endpoint'
import { appDownload } from './app-download'

const profile = ({ me, world: { im } }: Call) => ({
  userId: me.id,
  username: me.phone,
  userType: 'USER',
  status: 1,
  extra: {
    nickname: me.nickname, avatar: me.avatar, phone: me.phone, userCode: `U${me.id}`, name: me.name,
    sex: me.sex, birthDate: me.birthDate, imUserId: `app_${me.id}`, imUserSig: im.signature(`app_${me.id}`),
  },
})

/** Who somebody is, and whether that has been verified. */
export function profiles({ user, merchant }: Servers) {
  user('GET', '/app/auth/userinfo', { as: 'user' }, profile)
  merchant('GET', '/merchant/auth/userinfo', { as: 'merchant' }, profile)
  merchant('GET', '/merchant/profile/im-push', { as: 'merchant' }, ({ origin }) => {
    const { picture, page } = appDownload(origin)
    return { imPushEnabled: 1, imPushQrcodeUrl: picture, imPushLandingUrl: page }
  })

  const faceAuthStatus = ({ world, me }: Call) => Number(world.verifiedFaces.has(me.id))
  merchant('GET', '/merchant/auth/face-auth/query', { as: 'merchant' }, call => ({ faceAuthStatus: faceAuthStatus(call) }))
  merchant('GET', '/merchant/auth/face-status', { as: 'merchant' }, call => ({ faceAuthStatus: faceAuthStatus(call), realName: call.me.name }))
}
