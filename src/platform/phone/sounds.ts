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

/** On a phone that can play none. */
const silence: SoundSet = { play: () => () => {}, pause() {}, resume() {}, close() {} }

/** How the app's sounds go together with those of others, on phones where an app may say so. */
const { audioSession } = (globalThis.navigator ?? {}) as { audioSession?: { type: 'auto' | 'ambient' } }

/** Not an audio element: the phone would stop the other apps' music for it, and each play would come late. */
export const browserSounds: Sounds = {
  load(...urls) {
    if (!globalThis.AudioContext) return silence
    const context = new AudioContext()
    if (audioSession) audioSession.type = 'ambient'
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
      close() {
        void context.close()
        if (audioSession) audioSession.type = 'auto'                         // videos are heard again where games are mute
      },
    }
  },
}
