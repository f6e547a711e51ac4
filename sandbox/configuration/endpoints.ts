/*
 * Serves settings, texts and version data to both sides of the app. Many values are fixed here,
 * with links built from the origin of the call, but whatever `world.config` and
 * `world.merchantInfo` hold is spread in last and wins. The control handlers at the end change
 * those two and `world.version`, so a change shows in the next answer.
 */
import { amountOptions } from '../activity/payouts'
import type { Servers } from '../endpoint'
import { MCH_ID } from '../money/orders'
import { menus } from '../projects/menus'
import { rankTypes } from '../projects/rankings'

/** What each side of the app is told about itself: its settings, its texts, its newest version. */
export function configuration({ user, merchant, control, world }: Servers) {
  // `as const` keeps each 'text' and 'bool' a literal type instead of widening it to string. The
  // answer doesn't depend on these values.
  const device = {
    packageName: 'text', vaid: 'text', oaid: 'text', fingerprint: 'text', channelCode: 'text', channelBound: 'bool',
    deviceInfo: 'text', device_brand: 'text', device_name: 'text', androidId: 'text', imei: 'text', ua: 'text',
  } as const
  // The spread of `world.config` has to stay last: an `imContactConsentSwitch` of 1 there
  // overrides the 0 given here. It is shallow, so a `protocols` in `world.config` would replace
  // the whole group of links. Ranks are numbered from 1 in the order of `rankTypes`.
  user('POST', '/app/config', { body: device }, ({ world, origin }) => {
    // `document('privacy')` ends in /api/app/protocol/privacy.html. The documents route drops the
    // .html and looks up 'privacy', so a name that isn't a key there gets the general title.
    const document = (id: string) => `${origin}/api/app/protocol/${id}.html`
    return {
      mustLogin: false,
      loginStyle: 0,
      appId: 'quorrima-app',
      channelCode: '',
      sdks: { onclick: { appKey: 'sandbox-carrier' } },
      protocols: {
        privacy_policy: document('privacy'),
        user_agreement: document('agreement'),
        personal_info_collection: document('collection'),
        personal_info_sharing: document('sharing'),
        cancel_agreement: document('cancellation'),
        community_manage_rule: document('community'),
        about_us: document('about'),
        recharge_agreement: document('recharge'),
        activity_rule: `${origin}/h5/coin-rules`,
      },
      businessLicenseImg: '/sandbox/licence/business.svg',
      hrServiceLicenseImg: '/sandbox/licence/hr.svg',
      invite: { url: `${origin}/h5/invite?showBar=true` },
      customerServiceLink: `${origin}/h5/service?showBar=true`,
      payChannels: [
        { type: 'wechat', name: '微信', appId: 'wx-sandbox', mchId: MCH_ID, supportAuthWithdraw: true },
        { type: 'alipay', name: '支付宝', appId: 'alipay-sandbox', supportAuthWithdraw: true, supportPhoneWithdraw: true },
      ],
      withdrawConfig: { amountOptions },
      aiImUserId: 'guest',
      aiImUserSig: world.im.signature('guest'),
      activitySwitch: 1,
      rewardTaskEnabled: true,
      walletUrl: `${origin}/h5/coins?isFullscreen=true`,
      identitySwitch: 1,
      pushSwitch: 0,
      noticePushFrequency: 60,
      menus: menus(origin),
      adConfig: { bannerId: 'banner', feedId: 'feed' },
      ranksEnabled: true,
      rankTypes: Object.entries(rankTypes).map(([dictValue, { label }], index) => ({ dictLabel: label, dictValue, dictSort: index + 1 })),
      searchSwitch: 1,
      antiFraudGuide: true,
      antiFraudGuideImg: '/sandbox/guide/fraud.svg',
      homeFloatIcon: { enabled: 1, type: 'reward', value: '' },
      homeRecPopupStyle: 1,
      homeRecPopupSize: 3,
      projectShareEnabled: true,
      detailsBrowseBubble: 1,
      detailsPerPersonPushSwitch: 1,
      imContactConsentSwitch: 0,
      ...world.config,
    }
  })
  user('GET', '/app/config/im-txt-config', {}, () => ({
    imWarmReminder: '放心聊，也多留心：不交押金，不先垫钱',
    mchDisTitle: '该商家已被封禁',
    mchDisTxt: '因违反平台规则，暂时无法继续沟通。如有疑问，请联系在线客服。',
  }))
  user('POST', '/app/version/check', {}, ({ world }) => world.version)

  // The address inside `contactImageUrl` is encoded so that its slashes stay within one path
  // segment.
  merchant('GET', '/merchant/info', { as: 'merchant' }, ({ world, origin }) => ({
    merchantWebUrl: `${origin}/h5/hiring`,
    contactEmail: 'hezuo@quorrima.example',
    contactImageUrl: `${origin}/sandbox/qrcode/${encodeURIComponent(`${origin}/h5/service`)}.png`,
    canSetTagCount: 3,
    applyGuideType: 2,
    authChargeSwitch: 0,
    noticePushFrequency: 60,
    freeTxtTitle: '置顶后解锁',
    freeTxtContent: '使用置顶卡后，可以查看和发送图片、视频，并获取对方的联系方式。',
    projectReleaseIssues: { description: '项目发布问题', value: '如何发布项目？' },
    projectReviewIssues: { description: '项目审核问题', value: '项目多久审核完成？' },
    ...world.merchantInfo,
  }))
  // Retells the `world.version` that the user side gets as it is. A `popUp` of 2 makes all three
  // flags true, 1 offers an update without forcing it, and 0 or none reports no update.
  merchant('GET', '/merchant/app/version-check', { as: 'merchant' }, ({ world: { version } }) => ({
    latestVersion: version.versionCode, downloadUrl: version.downloadUrl,
    hasUpdate: Boolean(version.popUp), showDialog: Boolean(version.popUp), forceUpdate: version.popUp === 2,
  }))

  control('config', 'object', values => Object.assign(world.config, values))
  control('merchantInfo', 'object', values => Object.assign(world.merchantInfo, values))
  // Replaces the whole version, whereas the two above merge: a field left out here is gone, while
  // there it keeps its value.
  control('version', 'object', answer => { world.version = answer })
}
