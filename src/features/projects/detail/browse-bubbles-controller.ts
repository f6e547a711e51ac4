import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { idValue } from '@/core/net/json'
import { isObject, JsonObject } from '@/core/net/json-object'
import { StorageUtil } from '@/core/storage/storage-util'
import { log } from '@/core/utils/log'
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

/** Who has looked at a project lately, one bubble after the other. */
export class BrowseBubblesController extends Controller {
  visitors: Visitor[] = []
  /** Those in the air. */
  bubbles: Bubble[] = []
  private count = 0

  async load(projectId: string, type: number) {
    const { config } = locator.get(DeviceConfigService)
    if (config?.detailsBrowseBubble !== 1 || StorageUtil.getBool('xj_browse_bubble_enabled') === false) return
    try {
      const visitors = await fetchProjectVisitors(projectId, type)
      if (visitors.length >= FEWEST_VISITORS) this.visitors = visitors
    } catch (error) {
      log('[Detail] fetchProjectVisitors error:', error)
    }
  }

  /** Lets bubbles rise until the answer is called, and none that would stand still under the next ones. */
  start() {
    this.bubbles = []
    this.addBubble()
    return this.every(BUBBLE_GAP, () => this.addBubble())
  }

  remove(gone: Bubble) {
    this.bubbles = this.bubbles.filter(bubble => bubble !== gone)
  }

  private addBubble() {
    const key = this.count++
    this.bubbles = [...this.bubbles, { key, ...this.visitors[key % this.visitors.length]! }]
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
