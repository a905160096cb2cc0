import { knock, pieceSetDown } from '../sound/knock'
import type { Scene } from './scene'

export const soundRate = 24_000
/** Seconds from the beginning of a move until the piece stands. */
export const slideSeconds = 1 / 3

/** Five tones that sound well in any order. */
const tones = [392, 440, 523.25, 587.33, 659.25, 784]

/** A string plucked softly. */
function pluck(frequency: number, strength: number): Float32Array {
  return new Float32Array(soundRate * 1.6).map((_, index) => {
    const time = index / soundRate
    const wave = Math.sin(2 * Math.PI * frequency * time) + 0.3 * Math.sin(4 * Math.PI * frequency * time) * Math.exp(-time * 5)
    return strength * Math.min(1, time / 0.008) * Math.exp(-time * 3.2) * Math.min(1, (1.6 - time) * 10) * wave
  })
}

/** The knocks of the pieces, a tone before new words, three at the end of a game; with a melody where nothing is to be seen. */
export function soundOf(scenes: readonly Scene[], withMelody: boolean): Float32Array {
  const length = scenes.reduce((sum, { seconds }) => sum + seconds, 0)
  const sound = new Float32Array(Math.ceil(length * soundRate))
  const add = (samples: Float32Array, at: number): void => {
    const start = Math.round(at * soundRate)
    for (let index = 0; index < samples.length && start + index < sound.length; index++) sound[start + index] += samples[index] ?? 0
  }
  const wood = knock(pieceSetDown, soundRate)
  let at = 0
  for (const [index, { move, words, ends, seconds }] of scenes.entries()) {
    if (move) add(wood, at + slideSeconds)
    else if (words) add(pluck(tones[index % 2 ? 2 : 0] ?? 0, 0.1), at)
    if (ends) for (const [place, tone] of [2, 4, 5].entries()) add(pluck(tones[tone] ?? 0, 0.12), at + 0.7 + place * 0.18)
    at += seconds
  }
  if (withMelody) for (let beat = 0; beat * 1.5 < length - 1; beat++) add(pluck(tones[(beat * beat + 3 * beat) % 5] ?? 0, 0.09), beat * 1.5)
  return sound
}
