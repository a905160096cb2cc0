/** One digit of a counter on its way: it shows each of these in turn. */
export interface DigitRoll {
  digits: readonly string[]
  ms: number
  delay: number
}

const stepMs = 115
const longestMs = 560
const apartMs = 45

/** The last digit starts first; one that is new comes from nothing, the others count up. */
export function rollDigits(from: number, to: number): DigitRoll[] {
  const length = Math.max(String(from).length, String(to).length)
  const [before, after] = [from, to].map((total) => String(total).padStart(length))
  return Array.from(after, (digit, index) => {
    const digits = digitsBetween(before[index], digit)
    return { digits, ms: Math.min(stepMs * (digits.length - 1), longestMs), delay: apartMs * (length - 1 - index) }
  })
}

function digitsBetween(from: string, to: string): string[] {
  if (from === to) return [to]
  if (from === ' ' || to === ' ') return [from, to]
  const steps = (Number(to) - Number(from) + 10) % 10
  return Array.from({ length: steps + 1 }, (_, step) => String((Number(from) + step) % 10))
}

export function rollMs(rolls: readonly DigitRoll[]): number {
  return Math.max(0, ...rolls.map(({ digits, ms, delay }) => (digits.length > 1 ? ms + delay : 0)))
}
