/** Of the highest peak. */
const silence = 0.012
const loudness = 0.16
const ceiling = 0.84

/** Without the silence at both ends; a few milliseconds of fade keep the cuts from clicking. */
export function trimmed(samples: Float32Array, rate: number): Float32Array {
  const peak = samples.reduce((most, value) => Math.max(most, Math.abs(value)), 0)
  const heard = (value: number) => Math.abs(value) > peak * silence
  const after = samples.slice().reverse().findIndex(heard)
  const cut = samples.slice(samples.findIndex(heard), samples.length - after)
  const fadeIn = rate * 0.002
  const fadeOut = rate * 0.015
  return cut.map((value, i) => value * Math.min(1, i / fadeIn, (cut.length - 1 - i) / fadeOut))
}

/** Brings the spoken parts to one loudness; the few peaks that rise too high are bent down, not cut. */
export function levelled(samples: Float32Array, rate: number): Float32Array {
  const gain = loudness / spokenLevel(samples, rate)
  return samples.map((value) => bent(value * gain))
}

/** The level of the louder stretches, so that pauses don't count. */
function spokenLevel(samples: Float32Array, rate: number): number {
  const step = Math.round(rate * 0.05)
  const powers: number[] = []
  for (let from = 0; from < samples.length; from += step) {
    const part = samples.subarray(from, from + step)
    powers.push(part.reduce((sum, value) => sum + value * value, 0) / part.length)
  }
  const gate = Math.max(...powers) / 10
  const spoken = powers.filter((power) => power >= gate)
  return Math.sqrt(spoken.reduce((sum, power) => sum + power, 0) / spoken.length)
}

function bent(value: number): number {
  const knee = ceiling * 0.6
  const over = Math.abs(value) - knee
  return over <= 0 ? value : Math.sign(value) * (knee + (ceiling - knee) * Math.tanh(over / (ceiling - knee)))
}

/** `later` laid over `first`, beginning after `delay` seconds. */
export function mixed(first: Float32Array, later: Float32Array, delay: number, rate: number): Float32Array {
  const start = Math.round(delay * rate)
  const sum = new Float32Array(Math.max(first.length, start + later.length))
  sum.set(first)
  later.forEach((value, i) => (sum[start + i] = bent((sum[start + i] ?? 0) + value)))
  return sum
}
