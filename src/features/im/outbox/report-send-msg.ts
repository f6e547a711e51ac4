import { ApiClient } from '@/core/net/api-client'
import { idValue } from '@/core/net/json'

/** What a user has done towards a project: taken the publisher's contact, sent something, installed what was asked for. */
const types = { contact: 1, text: 2, image: 3, video: 4, software: 5 }

/** The back end counts it. */
export async function reportSendMsg(projectId: string, what: keyof typeof types) {
  await ApiClient.user.post('/app/apply/send-msg', { body: { projectId: idValue(projectId), type: types[what] } }).catch(() => {})
}
