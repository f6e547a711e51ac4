/*
 * Registers the calls that need no signed-in caller: configuration, message texts and version
 * check. Configuration and version are read from the world at each request, so a change to the
 * world shows in the next answer. Links in the configuration are built from the address that the
 * request came in on, so they work from whatever host the app has used.
 */
import type { endpoints } from './endpoint'

/** The configuration, version checks and the other calls that the app's frame makes by itself. */
export function appServices(user: ReturnType<typeof endpoints>, origin: (url: string) => string) {
  // Kept as const, so that the field kinds stay literal types for the endpoint's typing.
  const device = {
    packageName: 'text', vaid: 'text', oaid: 'text', fingerprint: 'text', channelCode: 'text', channelBound: 'bool',
    deviceInfo: 'text', device_brand: 'text', device_name: 'text', androidId: 'text', imei: 'text', ua: 'text',
  } as const
  // world.config is spread last and therefore wins over any default above it with the same key;
  // put a new default before it.
  user('POST', '/app/config', { body: device }, ({ world, context }) => {
    const document = (id: string) => `${origin(context.req.url)}/api/app/protocol/${id}.html`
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
      },
      invite: { url: `${origin(context.req.url)}/h5/commands?showBar=true` },
      payChannels: [{ type: 'wechat', name: '微信', appId: 'wx-sandbox' }, { type: 'alipay', name: '支付宝', appId: 'alipay-sandbox' }],
      aiImUserId: 'guest',
      aiImUserSig: 'sig-guest',
      activitySwitch: 1,
      identitySwitch: 1,
      pushSwitch: 0,
      ...world.config,
    }
  })
  // An empty object: no texts are configured.
  user('GET', '/app/config/im-txt-config', {}, () => ({}))
  user('POST', '/app/version/check', {}, ({ world }) => world.version)
}
