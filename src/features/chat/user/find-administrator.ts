import { platform } from '@/platform'
import type { ImConversation } from '@/platform/sdks/im'
import { isAdministrator } from '@/services/account/im-id'

const LOOKS = 5
const GAP = 400

/** The conversation in which the service recommends projects. Right after a login it may need a moment to appear. */
export async function findAdministrator(): Promise<ImConversation | undefined> {
  for (let look = 1; look <= LOOKS; look++) {
    if (look > 1) await new Promise(resolve => setTimeout(resolve, GAP))
    const { data } = await platform.im.getConversations('0', 100)
    const found = data?.list.find(({ userID }) => isAdministrator(userID))
    if (found) return found
  }
  return undefined
}
