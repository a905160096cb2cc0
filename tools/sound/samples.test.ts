/*
 * Checks trimming and levelling together on made-up speech, once very soft and once loud.
 */
import { expect, it } from 'vitest'
import { levelled, trimmed } from './samples'

const rate = 24_000

/**
 * Pauses of 0.25 s stand around and between two words of 0.5 s: 1.75 s in all, of which 1.25 s
 * remain without the outer pauses.
 */
function spoken(strength: number): Float32Array {
  const pause = Array.from({ length: rate / 4 }, () => 0)
  const word = Array.from({ length: rate / 2 }, (_, i) => strength * Math.sin(i / 8))
  return Float32Array.from([...pause, ...word, ...pause, ...word, ...pause])
}

it('makes loud and soft speech alike, without silence around it and without clipping', () => {
  const [soft, loud] = [0.02, 0.9].map((strength) => levelled(trimmed(spoken(strength), rate), rate))
  expect(soft?.length).toBeCloseTo(rate * 1.25, -2)
  const peaks = [soft, loud].map((samples) => Math.max(...(samples ?? [])))
  expect(peaks[0]).toBeCloseTo(peaks[1] ?? 0, 2)
  expect(Math.max(...peaks)).toBeLessThan(0.9)
})
