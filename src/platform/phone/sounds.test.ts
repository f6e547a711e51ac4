/*
 * Goes through a sound set's methods where no `AudioContext` exists and expects that none of them
 * throws.
 */
import { expect, test } from 'vitest'
import { browserSounds } from './sounds'

test('a phone that can play no sounds is silent', () => {
  expect('AudioContext' in globalThis).toBe(false)
  const sounds = browserSounds.load('/music.mp3')
  sounds.play('/music.mp3', { loop: true })()
  sounds.pause()
  sounds.resume()
  sounds.close()
})
