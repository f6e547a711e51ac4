import { h, shallowRef } from 'vue'
import picture from '@/assets/images/logo.svg'
import { Controller } from '@/core/controller'
import { stack } from '@/core/stack'
import { currentBanner } from '@/core/ui/notes/current-banner'
import { useController } from '@/core/view'
import FallingPacketView, { type FallingPacket } from '@/features/activity/FallingPacketView.vue'
import MessageBanner from '@/features/im/banners/MessageBanner.vue'

/** What the pieces have reported, in order. */
export const told: string[] = []

export function showBanner(lasts = 60_000) {
  currentBanner.value = h(MessageBanner, {
    key: Symbol(), avatar: '', title: '甲', text: '在吗', lasts,
    onTap: () => told.push('tap'),
    onDismiss() {
      told.push('dismiss')
      currentBanner.value = undefined
    },
  })
}

export const packets = shallowRef(['caught', 'fallen', 'removed'])

export function showRain() {
  const packet: FallingPacket = { x: 100, width: 60, height: 100, duration: 1e7, rotation: Math.PI, sway: 40 }
  stack.show('page', () => packets.value.map(id => h(FallingPacketView, {
    key: id, id, packet, picture, distance: 800,
    onHit: ({ x, y }: { x: number, y: number }) => told.push(`${id}: hit at ${x}, ${y}`),
    onFallen: () => told.push(`${id}: fallen`),
  })))
}

const made = { started: 0, drawn: 0 }

/** The first one fails to start, the second when its words change. */
class Flawed extends Controller {
  words?: string = '在'
  override onInit() {
    if (!made.started++) throw new Error('at the start')
    this.after(500, () => { this.words = made.drawn++ ? '好了' : undefined })
  }
}

export const showFlawedPage = () => void stack.show('page', {
  setup() {
    const c = useController(Flawed)
    return () => h('p', c.words!.toString())
  },
})

export const showBrokenSheet = () => void stack.show('sheet', { setup() { throw new Error('always') } }, {}, { closesOutside: false })
