import { showAbove } from '../above-app'
import type { WeChat, WeChatResponse } from '../sdks/wechat'
import OtherApp, { type Visit } from './OtherApp.vue'

const listeners = new Set<(response: WeChatResponse) => void>()

/** Shows what WeChat asks. Who walks away gives no answer, and WeChat then sends none. */
function visit(details: Omit<Visit, 'app'>, respond?: (accepted: boolean) => WeChatResponse) {
  void showAbove<boolean>(OtherApp, { visit: { app: '微信', ...details } }).answer.then(accepted => {
    if (!respond || accepted === undefined) return
    const response = respond(accepted)
    for (const listener of [...listeners]) listener(response)
  })
  return true
}

const outcome = (accepted: boolean) => accepted ? { errCode: 0, errStr: '' } : { errCode: -2, errStr: '' }
const places = { session: '发送给朋友', timeline: '分享到朋友圈' }

export const wechat: WeChat = {
  register: async () => true,
  installed: async () => true,
  shareImage: async (image, scene) => visit({ title: places[scene], picture: image, accept: '发送' }),
  shareWebPage: async ({ url, title, description, thumbnail }, scene) =>
    visit({ title: places[scene], lines: [title, description, url], picture: thumbnail, accept: '发送' }),
  openMiniProgram: async (userName, path) => visit({ title: '小程序', lines: [userName, path], accept: '完成' }),
  login: async (_scope, state) => visit({ title: '申请使用你的昵称和头像', accept: '允许' }, accepted =>
    ({ kind: 'login', ...outcome(accepted), ...accepted && { code: `wx-${Date.now()}`, state } })),
  pay: async order => visit({ title: '微信支付', lines: [`订单 ${order.prepayId}`], accept: '确认支付' }, accepted =>
    ({ kind: 'pay', ...outcome(accepted) })),
  openBusinessView: async () => visit({ title: '授权商家向你转账', accept: '同意' }, accepted =>
    ({ kind: 'businessView', ...outcome(accepted), extMsg: JSON.stringify({ result: accepted ? 'success' : 'cancel' }) })),
  onResponse(listener) {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  },
}
