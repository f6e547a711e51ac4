import type { ImConversation, ImMessage } from '../sdks/im'

export interface Profile {
  nickName: string
  faceUrl: string
}

/** What has happened to an account; numbered, so that nobody misses any or hears it twice. */
export interface News {
  number: number
  message?: ImMessage
  /** The id of a message. */
  revoked?: string
  /** Who has read everything. */
  peerRead?: string
  changed?: ImConversation[]
  deleted?: string[]
  /** `changed` are all that there are: too much has happened to tell it one by one. */
  isAll?: boolean
}

/** How far a phone has heard the news, and of which cloud: one that started anew counts from the beginning. */
export interface Heard {
  cloud: string
  number: number
}

export interface Entrance {
  self: Profile
  /** What the cloud's clock says, in seconds. */
  time: number
  /** From where `missed` goes on. */
  heard: Heard
  missed: News[]
}
