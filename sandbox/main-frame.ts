/*
 * Registers the few endpoints that the main frames call without a page of their own. Most answer
 * fixed values; the signature and the version come from the world.
 */
import type { endpoints } from './endpoint'

/** What the two main frames ask for by themselves. */
export function mainFrame(user: ReturnType<typeof endpoints>, merchant: ReturnType<typeof endpoints>) {
  user('POST', '/app/auth/invitation/ulink-launch', { body: { inviteCode: 'text', rawData: 'text' } }, () => undefined)

  merchant('GET', '/merchant/im/user-sig', { as: 'merchant' }, ({ world, me }) => {
    const imUserId = `mch_${me.id}`
    // Signed for the very id that is answered, since a login compares the signature with the one
    // for its userID.
    return { imUserId, userSig: world.im.signature(imUserId) }
  })
  // The same for every merchant, so nothing of the world is read.
  merchant('GET', '/merchant/info', { as: 'merchant' }, () => ({
    canSetTagCount: 3,
    applyGuideType: 2,
    authChargeSwitch: 0,
    noticePushFrequency: 60,
    freeTxtTitle: '置顶后解锁',
    freeTxtContent: '使用置顶卡后，可以查看和发送图片、视频，并获取对方的联系方式。',
    projectReleaseIssues: { description: '项目发布问题', value: '如何发布项目？' },
    projectReviewIssues: { description: '项目审核问题', value: '项目多久审核完成？' },
  }))
  // A popUp of 0 offers nothing, 1 shows a dialog for the update, and 2 also forces it.
  merchant('GET', '/merchant/app/version-check', { as: 'merchant' }, ({ world: { version } }) => ({
    latestVersion: version.versionCode, downloadUrl: version.downloadUrl,
    hasUpdate: Boolean(version.popUp), showDialog: Boolean(version.popUp), forceUpdate: version.popUp === 2,
  }))
  merchant('GET', '/merchant/dict/mch_project_category', { as: 'merchant' }, () => [
    { dictLabel: '线上兼职', dictValue: '1', remark: '在家可做，按件或按时结算', icon: '', dictSort: 1 },
    { dictLabel: '线下兼职', dictValue: '2', remark: '到店到场，当日或次日结算', icon: '', dictSort: 2 },
    { dictLabel: '创业合作', dictValue: '3', remark: '寻找合伙人、渠道和资源', icon: '', dictSort: 3 },
  ])
}
