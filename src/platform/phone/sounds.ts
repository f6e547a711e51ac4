import type { Stop } from '../stop'

export interface Sounds {
  /** Plays at once; a sound that cannot play is no error. */
  play(url: string, options?: { loop?: boolean }): Stop
}

export const browserSounds: Sounds = {
  play(url, { loop = false } = {}) {
    const audio = Object.assign(new Audio(url), { loop })
    audio.play().catch(() => {})
    return () => audio.pause()
  },
}
