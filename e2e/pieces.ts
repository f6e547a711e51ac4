import { h, shallowRef } from 'vue'
import picture from '@/assets/images/logo.svg'
import { stack } from '@/core/stack'
import { currentBanner } from '@/core/ui/notes/current-banner'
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
