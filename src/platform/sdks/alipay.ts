/** `resultStatus` "9000" is success, "6001" a cancellation. */
export interface AlipayReply {
  resultStatus: string
  /** After an authorisation "key=value" pairs joined by "&", `auth_code` among them. */
  result: string
  memo: string
}

/** The Alipay app. Throws when it cannot be reached. */
export interface Alipay {
  register(appId: string): Promise<void>
  pay(order: string): Promise<AlipayReply>
  authorise(authInfo: string): Promise<AlipayReply>
}
