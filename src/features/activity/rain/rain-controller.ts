import hitSound from '@/assets/activity/bgm.mp3'
import music from '@/assets/activity/bgm_red.mp3'
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import type { PageArgs } from '@/core/pages'
import type { Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { platform } from '@/platform'
import type { SoundSet } from '@/platform/phone/sounds'
import { markPlace } from '@/services/account/presence'
import { canBeWatched, type Browse } from '../rewards/browse'
import type { Promised } from '../rewards/task-event'
import { TaskEvents } from '../rewards/task-events'
import { makePacket, type FallingPacket } from './falling-packet'

const taskCode = 'RED_PACKET_RAIN'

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
  private normal!: Promised
  private second!: Promised
  private watched = false
  /** What those have brought that the back end has answered for. */
  private readonly brought = new Map<Promised, number>()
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
    const isHere = markPlace()
    const normal = await this.events.acquireTaskEvent({ taskCode, scene: 'normal' })
    const second = normal && await this.events.acquireTaskEvent({ taskCode, scene: 'second' })
    if (!normal || !second) {
      if (isHere()) ToastUtil.error('获取红包雨数据失败')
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
        void this.showResult()
        this.watch(() => this.playing, playing => { if (playing && !this.busy) void this.showResult() })
      }),
    ]
  }

  /** What it names is what comes, also when somebody was away for a while. */
  private async showResult() {
    const { normal, second } = this
    if (normal.isOld || second.isOld) {
      this.phase = 'loading'
      await Promise.all([normal.renew(), second.renew()])
    }
    this.phase = 'result'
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
  take = () => this.attempt('领取失败', async () => this.earned.length ? this.claim() : this.layer.close())

  takeAfterPost = () => this.attempt('领取失败', () => this.claim(this.browse))

  private get earned() {
    return [...this.hits ? [this.normal] : [], ...this.watched ? [this.second] : []]
  }

  /** Claims all that has been earned, with a `browse` after a post, and ends the page. It stays when nobody answers: the next tap claims what is left. */
  private async claim(browse?: Browse) {
    const amount = await this.events.earn(taskCode, async () => {
      if (browse) this.watched ||= await this.events.watchPost(browse)
      return !browse || this.watched ? this.payOut : undefined
    }, (browse ? this.second : this.normal).exchangeCode)
    if (amount === undefined) return
    if (amount) await this.events.show({ amount })
    this.layer.close()
  }

  private async payOut() {
    await Promise.all(this.earned.map(reward => reward.renew()))               // before the first of them ends the shower
    let sum = 0
    for (const reward of this.earned) {
      const coins = this.brought.get(reward) ?? (reward.exchangeCode ? await this.events.claimTaskEvent(reward, taskCode) : 0)
      if (coins === undefined) return undefined
      this.brought.set(reward, coins)
      sum += coins
    }
    return sum
  }
}
