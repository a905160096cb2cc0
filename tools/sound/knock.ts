interface Knock {
  seconds: number
  peak: number
  /** Tones of the wood: frequency in Hz, strength, seconds until a third is left. */
  partials: [frequency: number, strength: number, decay: number][]
  /** The touch itself: strength and decay of a trace of noise. */
  touch: [strength: number, decay: number]
}

export const pieceLifted: Knock = {
  seconds: 0.08,
  peak: 0.32,
  partials: [[1150, 1, 0.009], [2380, 0.45, 0.005]],
  touch: [0.25, 0.002],
}

export const pieceSetDown: Knock = {
  seconds: 0.2,
  peak: 0.74,
  partials: [[390, 0.8, 0.032], [870, 1, 0.02], [1740, 0.5, 0.009]],
  touch: [0.5, 0.003],
}

export function knock({ seconds, peak, partials, touch }: Knock, rate: number): Float32Array {
  const noise = noiseSource()
  const samples = new Float32Array(Math.round(seconds * rate)).map((_, i) => {
    const time = i / rate
    const tones = partials.reduce(
      (sum, [frequency, strength, decay]) => sum + strength * Math.exp(-time / decay) * Math.sin(2 * Math.PI * frequency * time), 0,
    )
    const end = Math.min(1, (seconds - time) / 0.01)
    return end * (tones + touch[0] * Math.exp(-time / touch[1]) * noise())
  })
  const most = samples.reduce((most, value) => Math.max(most, Math.abs(value)), 0)
  return samples.map((value) => (value / most) * peak)
}

/** The same noise in every run, a little dull. */
function noiseSource(): () => number {
  let seed = 7
  let last = 0
  return () => {
    seed = (seed * 48271) % 2147483647
    last = last * 0.5 + (seed / 1073741823.5 - 1) * 0.5
    return last
  }
}
