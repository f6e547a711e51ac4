import type { ObjectDirective } from 'vue'
import { reducedMotion } from './reduced-motion'

interface Motion extends KeyframeAnimationOptions {
  frames: Keyframe[]
}

/** Between two states without end. */
const toAndFro = (from: Keyframe, to: Keyframe, duration: number, delay = 0): Motion =>
  ({ frames: [from, to], duration, delay, easing: 'ease-in-out', direction: 'alternate', iterations: Infinity })

/** The small motions that draw the eye; distances in px, times in ms, angles in degrees. */
export const motions = {
  float: (distance: number, duration: number, delay?: number) =>
    toAndFro({ translate: '0 0' }, { translate: `0 ${-distance}px` }, duration, delay),
  swing: (angle: number, period: number, startDelay?: number) =>
    toAndFro({ rotate: '0deg' }, { rotate: `${-angle}deg` }, period, startDelay),
  bobbing: toAndFro({ translate: '0 -10px' }, { translate: '0 10px' }, 400),
  wiggle: toAndFro({ rotate: '-10deg' }, { rotate: '10deg' }, 400),
  turning: { frames: [{ rotate: '0deg' }, { rotate: '360deg' }], duration: 24_000, iterations: Infinity },
  rocking: toAndFro({ rotate: '-4.6deg' }, { rotate: '4.6deg' }, 600),
  pulse: toAndFro({ scale: 0.97 }, { scale: 1.03 }, 900),
  blink: { ...toAndFro({ opacity: 0 }, { opacity: 1 }, 120), easing: 'linear' },
  claimShake: {
    frames: [[0, 0], [0.1, -12], [0.3, 10], [0.5, -8], [0.7, 6], [0.9, -3], [1, 0]].map(([offset, x]) => ({ offset, translate: `${x}px` })),
    duration: 600,
    easing: 'ease-in-out',
  },
  slideOut: { frames: [{ translate: '0' }, { translate: '-360px' }], duration: 200, easing: 'ease-out', fill: 'forwards' },
} satisfies Record<string, Motion | ((...numbers: number[]) => Motion)>

const running = new WeakMap<Element, Animation>()

function start(el: Element, motion: Motion | false | undefined) {
  if (!motion) return
  const { frames, ...timing } = motion
  running.set(el, el.animate(frames, reducedMotion.matches ? { ...timing, duration: 0, delay: 0, iterations: 1 } : timing))
}

/** Gives an element a motion for as long as it has one: `v-moving="motions.pulse"`, `v-moving="leaving && motions.slideOut"`. */
export const vMoving: ObjectDirective<HTMLElement, Motion | false | undefined> = {
  mounted: (el, { value }) => start(el, value),
  updated(el, { value, oldValue }) {
    if (JSON.stringify(value) === JSON.stringify(oldValue)) return       // a page drawn anew makes equal motions anew
    running.get(el)?.cancel()
    start(el, value)
  },
  /** It keeps its look while its page fades out. Were its motion only paused, that would hold the whole page in memory. */
  unmounted(el) {
    const motion = running.get(el)
    try {
      motion?.commitStyles()
    } catch {
      // Nobody sees it any longer.
    }
    motion?.cancel()
  },
}
