export interface ImReply {
  /** 0 is success. */
  code: number
  desc: string
}

export interface ImEvents {
  onUserSigExpired(): void
}

export const IM_LOGGED_IN = 1

/** The IM cloud's client. Calls never throw: they answer a code. */
export interface Im {
  init(appId: number, events: ImEvents): Promise<ImReply>
  login(userID: string, userSig: string): Promise<ImReply>
  logout(): Promise<ImReply>
  loginStatus(): Promise<number>
  setSelfInfo(info: { nickName: string, faceUrl?: string }): Promise<ImReply>
}
