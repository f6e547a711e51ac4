import type { Stop } from '../stop'

export type WeChatScene = 'session' | 'timeline'

export interface WeChatPage {
  url: string
  title: string
  description: string
  thumbnail?: Blob
}

export interface WeChatOrder {
  appId: string
  partnerId: string
  prepayId: string
  package: string
  nonceStr: string
  timeStamp: number
  sign: string
}

/** What WeChat reports when the person comes back. `errCode` 0 is success, -2 a refusal. */
export interface WeChatResponse {
  kind: 'pay' | 'login' | 'businessView'
  errCode?: number
  errStr?: string
  /** Of a login. */
  code?: string
  state?: string
  /** Of a business view: JSON text with a `result`. */
  extMsg?: string
}

/** The WeChat app. Requests answer whether WeChat took them; what came of them arrives as a response, or never. */
export interface WeChat {
  register(appId: string): Promise<boolean>
  installed(): Promise<boolean>
  shareImage(image: Blob, scene: WeChatScene): Promise<boolean>
  shareWebPage(page: WeChatPage, scene: WeChatScene): Promise<boolean>
  openMiniProgram(userName: string, path: string): Promise<boolean>
  login(scope: string, state: string): Promise<boolean>
  pay(order: WeChatOrder): Promise<boolean>
  openBusinessView(type: string, query: string): Promise<boolean>
  onResponse(listener: (response: WeChatResponse) => void): Stop
}
