import hitSound from '@/assets/activity/bgm.mp3'
import music from '@/assets/activity/bgm_red.mp3'
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import type { PageArgs } from '@/core/pages'
import type { Layer } from '@/core/stack'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import type { SoundSet } from '@/platform/phone/sounds'
import { canBeWatched, type Browse } from '../rewards/browse'
import { showRewardDialog } from '../rewards/show-reward-dialog'
import { TaskCenterService } from '../rewards/task-center-service'
import type { TaskEventReward } from '../rewards/task-event'
import { TaskEvents } from '../rewards/task-events'
import { makePacket, type FallingPacket } from './falling-packet'

const TASK = 'RED_PACKET_RAIN'

const none: TaskEventReward = { exchangeCode: '', goldCoins: 0 }

/** What the rain brings is settled before it begins. Whoever catches something may take the normal reward, whoever looks at a post the second one. */
export class RainController extends Controller {
  phase: 'loading' | 'countdown' | 'raining' | 'result' = 'loading'
  countdown = 3
  remaining = 10
  packets: FallingPacket[] = []
  hits = 0
  /** Somebody looks, and nothing lies over the page. Until then time stands still. */
  playing = true

  private readonly events = locator.put(TaskEvents)
  private sounds!: SoundSet
  private normal = none
  private second = none
  private watched = false
  /** Those that the back end has answered for, and what they have brought. */
  private readonly answered = new Set<TaskEventReward>()
  private taken = 0
  private browse!: Browse
  private layer!: Layer

  override onInit(args: PageArgs['/activity/redPacketRain'], layer: Layer) {
    this.browse = { browseMode: null, browseSeconds: null, ...args }
    this.layer = layer
    void this.loadRewards()
  }

  /** The page is on its way in: the first sound of all keeps the phone busy for a moment. */
  override onReady() {
    this.sounds = platform.sounds.load(music, hitSound)
    this.own(() => this.sounds.close())
    this.watch(() => this.playing, playing => playing ? this.sounds.resume() : this.sounds.pause())
  }

  /** What can be taken at once, and what after a look at a post, if whoever has opened the rain has said how to look at one. */
  get offers() {
    const direct = this.hits ? this.normal.goldCoins : 0
    return { direct, afterPost: canBeWatched(this.browse) ? direct + this.second.goldCoins : undefined }
  }

  get highest() {
    return this.normal.goldCoins + (canBeWatched(this.browse) ? this.second.goldCoins : 0)
  }

  private async loadRewards() {
    const normal = await this.events.acquireTaskEvent(TASK, { scene: 'normal' })
    const second = normal && !this.closed && await this.events.acquireTaskEvent(TASK, { scene: 'second' })
    if (this.closed) return
    if (!normal || !second) {
      ToastUtil.error('获取红包雨数据失败')
      return this.layer.close()
    }
    this.normal = normal
    this.second = second
    this.phase = 'countdown'
    const stop = this.beat(1000, () => {
      if (--this.countdown) return
      stop()
      this.startRain()
    })
  }

  private startRain() {
    this.phase = 'raining'
    const ends = [
      this.sounds.play(music, { loop: true }),
      this.beat(320, () => {
        const more = Array.from({ length: Math.random() < 0.5 ? 1 : 2 }, makePacket)
        this.packets = [...this.packets, ...more]
      }),
      this.beat(1000, () => {
        if (--this.remaining) return
        for (const end of ends) end()
        this.packets = []
        this.phase = 'result'
      }),
    ]
  }

  /** Acts every `ms` of the time that is played. */
  private beat(ms: number, act: () => void) {
    let left = ms
    return this.watch(() => this.playing, (playing, _, onCleanup) => {
      if (!playing) return
      let due = performance.now() + left
      let timer = setTimeout(function next() {
        due = Math.max(due + ms, performance.now())
        timer = setTimeout(next, due - performance.now())
        act()
      }, left)
      onCleanup(() => {
        clearTimeout(timer)
        left = Math.max(0, due - performance.now())
      })
    }, { immediate: true, flush: 'sync' })
  }

  countHit() {
    this.sounds.play(hitSound)
    this.hits++
  }

  drop(packet: FallingPacket) {
    this.packets = this.packets.filter(other => other !== packet)
  }

  /** Takes what was caught. */
  take = () => this.attempt('领取失败', () => this.claim())

  takeAfterPost = () => this.attempt('领取失败', async () => {
    this.watched ||= await this.events.watchPost(this.browse)
    if (this.watched && !this.closed) await this.claim()
  })

  /** Claims all that has been earned, and ends the page. It stays when nobody answers: the next tap claims what is left. */
  private async claim() {
    const isPaidOut = await whileBusy(this.payOut())
    if (this.closed) return void locator.put(TaskCenterService).refreshAll()          // what came after the page has gone shows all the same
    if (!isPaidOut) return
    if (this.taken) await showRewardDialog({ amount: this.taken })
    this.layer.close()
  }

  private async payOut() {
    const earned = [...this.hits ? [this.normal] : [], ...this.watched ? [this.second] : []]
    for (const reward of earned) {
      if (!reward.exchangeCode || this.answered.has(reward)) continue
      const coins = await this.events.claimTaskEvent(reward.exchangeCode, TASK)
      if (coins === undefined || this.closed) return false
      this.answered.add(reward)
      this.taken += coins
    }
    return true
  }
}
