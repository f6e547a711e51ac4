/*
 * Plays WeChat in the browser. Each request opens the other app's screen and returns at once
 * whether it was taken; the person's answer reaches the listeners later, as a response. Payments
 * go through `pay` instead, which asks the sandbox for the bill.
 */
import type { WeChat, WeChatResponse } from '../sdks/wechat'
import { visitOtherApp } from './other-app'
import type { Visit } from './OtherApp.vue'
import { hasPayApp, pay } from './payments'
import { sandbox } from './sandbox-line'

const listeners = new Set<(response: WeChatResponse) => void>()

const respond = (response: WeChatResponse) => {
  // Goes through a copy, so a listener may add or remove listeners while it is called.
  for (const listener of [...listeners]) listener(response)
}

const installed = () => hasPayApp('wechat')

/** Takes a request, and sends its response when the person has answered; who walks away gives none. */
async function request(title: string, accept: string, more: Partial<Visit> = {}, answer?: (accepted: boolean) => WeChatResponse | Promise<WeChatResponse>) {
  if (!await installed()) return false
  // Not awaited: true tells only that the request was taken, not that it was accepted.
  void visitOtherApp({ app: '微信', title, ...more, choices: { accept, refuse: '拒绝' } }).then(async choice => {
    // Shares and mini programs pass no `answer`, so they never respond.
    if (answer && choice) respond(await answer(choice === 'accept'))
  })
  return true
}

const outcome = (accepted: boolean) => accepted ? { errCode: 0, errStr: '' } : { errCode: -2, errStr: '' }
/**
 * WeChat has no code for money that is still on its way, so "processing" looks like a failure
 * here.
 */
const errCodes = { paid: 0, refused: -2, failed: -1, processing: -1 }
const places = { session: '发送给朋友', timeline: '分享到朋友圈' }

export const wechat: WeChat = {
  register: async () => true,
  installed,
  shareImage: (image, scene) => request(places[scene], '发送', { picture: image }),
  shareWebPage: ({ url, title, description, thumbnail }, scene) => request(places[scene], '发送', { lines: [title, description, url], picture: thumbnail }),
  openMiniProgram: (userName, path) => request('小程序', '完成', { lines: [userName, path] }),
  // A refusal carries neither code nor state, because spreading `false` adds nothing.
  login: (_scope, state) => request('申请使用你的昵称和头像', '允许', {}, accepted =>
    ({ kind: 'login', ...outcome(accepted), ...accepted && { code: `wx-${Date.now()}`, state } })),
  async pay({ prepayId }) {
    if (!await installed()) return false
    void pay('微信', prepayId).then(payment => {
      // No outcome, no response: the person walked away, or chose to pay without the app being
      // told.
      if (payment) respond({ kind: 'pay', errCode: errCodes[payment], errStr: '' })
    })
    return true
  },
  openBusinessView: (_type, query) => request('授权商家向你转账', '同意', { lines: ['同意后，提现直接存入零钱，无需逐笔确认'] }, async accepted => {
    // The sandbox learns of the consent before the app gets its response. A query "package=abc"
    // sends "abc".
    if (accepted) await sandbox.ask('allowTransfers', { packageInfo: new URLSearchParams(query).get('package') })
    return { kind: 'businessView', ...outcome(accepted), extMsg: JSON.stringify({ result: accepted ? 'success' : 'cancel' }) }
  }),
  onResponse(listener) {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  },
}
