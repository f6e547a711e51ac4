import { IM_LOGGED_IN, type Im, type ImReply } from '../im'
import { sandbox } from './sandbox-line'

const LOGGED_OUT = 3
const done: ImReply = { code: 0, desc: '' }

/** Calls never throw: a broken connection has a code, too. */
const ask = (name: string, data?: unknown) =>
  sandbox.ask<ImReply>(`im.${name}`, data).catch((error: Error) => ({ code: 9508, desc: error.message }))

let status = LOGGED_OUT

export const im: Im = {
  async init(_appId, { onUserSigExpired }) {
    sandbox.told('im.userSigExpired').listen(onUserSigExpired)
    return done
  },
  async login(userID, userSig) {
    const reply = await ask('login', { userID, userSig })
    status = reply.code === 0 ? IM_LOGGED_IN : LOGGED_OUT
    return reply
  },
  async logout() {
    status = LOGGED_OUT
    return done
  },
  loginStatus: async () => status,
  setSelfInfo: async () => done,
}
