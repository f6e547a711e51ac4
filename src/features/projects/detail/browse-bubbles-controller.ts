import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { idValue } from '@/core/net/json'
import { isObject, JsonObject } from '@/core/net/json-object'
import { StorageUtil } from '@/core/storage/storage-util'
import { log } from '@/core/utils/log'
import { AuthService } from '@/services/account/auth-service'
import { DeviceConfigService } from '@/services/config/device-config-service'

interface Visitor {
  avatar: string
  name: string
}

interface Bubble extends Visitor {
  key: number
}

const FEWEST_VISITORS = 5
const BUBBLE_GAP = 1000

/** Who else has looked at a project lately, one bubble after the other. */
export class BrowseBubblesController extends Controller {
  visitors: Visitor[] = []
  /** The bubbles in the air. */
  bubbles: Bubble[] = []
  private count = 0
  private newest?: Bubble

  async load(projectId: string, type: number) {
    const { config } = locator.get(DeviceConfigService)
    if (config?.detailsBrowseBubble !== 1 || StorageUtil.getBool('xj_browse_bubble_enabled') === false) return
    try {
      const me = locator.get(AuthService).userInfo
      const visitors = (await fetchProjectVisitors(projectId, type)).filter(({ name, avatar }) => name !== me?.nickname || avatar !== (me.avatar ?? ''))
      if (visitors.length >= FEWEST_VISITORS) this.visitors = visitors
    } catch (error) {
      log('[Detail] fetchProjectVisitors error:', error)
    }
  }

  /** Lets bubbles rise until the answer is called, and none that would stand still under the next ones. */
  start() {
    this.bubbles = []
    this.addBubble()
    return () => { this.newest = undefined }
  }

  /** The next one waits until the phone has drawn this one: however busy it is, none lands on another. */
  follow(risen: Bubble) {
    this.after(BUBBLE_GAP, () => {
      if (risen === this.newest) this.addBubble()
    })
  }

  remove(gone: Bubble) {
    this.bubbles = this.bubbles.filter(bubble => bubble !== gone)
  }

  private addBubble() {
    const key = this.count++
    this.newest = { key, ...this.visitors[key % this.visitors.length]! }
    this.bubbles = [...this.bubbles, this.newest]
  }
}

async function fetchProjectVisitors(projectId: string, type: number): Promise<Visitor[]> {
  const reply = await ApiClient.user.post('/app/project/visitor/list', { body: { projectId: idValue(projectId), type, page: 1, size: 20 } })
  const list = isObject(reply) ? reply.items ?? [] : reply
  if (!Array.isArray(list)) throw new TypeError('the reply is no list')
  return list.map(visitor => {
    const from = new JsonObject(visitor)
    return { avatar: from.text('avatar') ?? '', name: from.text('nickname') ?? '' }
  })
}
