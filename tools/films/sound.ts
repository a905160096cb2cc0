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

/** By the places of the tones; a dot is a rest. */
const melody = '023.432.124.320.245.434.2120....'
const beatSeconds = 0.8

/** The knocks of the pieces, a tone before new words, three at the end of a game; with a melody where nothing is to be seen. */
export function soundOf(scenes: readonly Scene[], withMelody: boolean): Float32Array {
  const length = scenes.reduce((sum, { seconds }) => sum + seconds, 0)
  const sound = new Float32Array(Math.ceil(length * soundRate))
  const add = (samples: Float32Array, at: number): void => {
    const start = Math.round(at * soundRate)
    for (let index = 0; index < samples.length && start + index < sound.length; index++) sound[start + index] += samples[index] ?? 0
  }
  const play = (place: number, at: number, strength: number): void => add(pluck(tones[place] ?? 0, strength), at)
  const wood = knock(pieceSetDown, soundRate).map((sample) => sample * 0.6)
  let at = 0
  for (const { move, words, ends, seconds } of scenes) {
    if (move) add(wood, at + slideSeconds)
    else if (words) play(at > 0 ? 2 : 0, at, 0.16)
    if (ends) for (const [index, place] of [2, 4, 5].entries()) play(place, at + 0.7 + index * 0.18, 0.18)
    at += seconds
  }
  if (!withMelody) return sound
  for (let beat = 0; (beat + 2) * beatSeconds < length; beat++) {
    const place = Number(melody[beat % melody.length])
    if (place >= 0) play(place, beat * beatSeconds, 0.14)
  }
  return sound
}
