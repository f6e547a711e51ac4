import type { Stop } from '../stop'

/** The sounds of a game. They mix with what other apps play; one that cannot play is no error. */
export interface SoundSet {
  /** At once, from its beginning, also while it still plays. */
  play(url: string, options?: { loop?: boolean }): Stop
  /** All of them stand still, until `resume`. */
  pause(): void
  resume(): void
  /** Ends them all. */
  close(): void
}

export interface Sounds {
  load(...urls: string[]): SoundSet
}

/** Not an audio element: the phone would stop the other apps' music for it, and each play would come late. */
export const browserSounds: Sounds = {
  load(...urls) {
    const { audioSession } = navigator as { audioSession?: { type: string } }
    if (audioSession) audioSession.type = 'ambient'
    const context = new AudioContext()
    const fetchSound = async (url: string) => context.decodeAudioData(await (await fetch(url)).arrayBuffer())
    const sounds = new Map(urls.map(url => [url, fetchSound(url).catch(() => null)]))
    const playing = new Map<string, Stop>()

    return {
      play(url, { loop = false } = {}) {
        playing.get(url)?.()
        const source = new AudioBufferSourceNode(context, { loop })
        source.connect(context.destination)
        let stopped = false
        void sounds.get(url)?.then(sound => {
          if (stopped || !sound) return
          source.buffer = sound
          source.start()
        })
        const stop = () => {
          stopped = true
          if (source.buffer) source.stop()
        }
        playing.set(url, stop)
        return stop
      },
      pause: () => void context.suspend().catch(() => {}),
      resume: () => void context.resume().catch(() => {}),                 // it may be closed before that is done
      close: () => void context.close(),
    }
  },
}
