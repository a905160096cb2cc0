import { systemClock, type Clock } from '@/core/clock'
import { subscribeLineBack } from './line-back'
import { currentUid } from './stored'

const firstDelay = 250
const longestDelay = 4000
const quietFailures = 2

interface Attempts {
  /** Ends the attempts. */
  unwanted: AbortSignal
  /** Once, when it takes long enough to be told; the attempts go on. */
  onTrouble?(error: unknown): void
  /** What no other attempt would change: it is thrown. */
  isLasting?(error: unknown): boolean
  clock?: Clock
  onLineBack?(handler: () => void): () => void
}

/** Loads until it succeeds, at the latest when the line is back; null when nobody wants it any more. */
export async function untilThere<T>(load: () => Promise<T>, attempts: Attempts): Promise<T | null> {
  const { unwanted, onTrouble, isLasting } = attempts
  let delay = firstDelay
  for (let failures = 0; !unwanted.aborted; failures++) {
    try {
      return await load()
    } catch (error) {
      if (isLasting?.(error)) throw error
      if (failures === quietFailures && !unwanted.aborted) onTrouble?.(error)
      await rest(delay, attempts)
      delay = Math.min(4 * delay, longestDelay)
    }
  }
  return null
}

/** For what the user has done, wherever he goes: null when somebody else has signed in before the service had it. */
export function untilTaken<T>(send: () => Promise<T>): Promise<T | null> {
  const uid = currentUid()
  const gone = new AbortController()
  const load = async () => {
    if (currentUid() === uid) return send()
    gone.abort()
    throw new Error('another user')
  }
  return untilThere(load, { unwanted: gone.signal })
}

function rest(ms: number, { clock = systemClock, onLineBack = subscribeLineBack }: Attempts): Promise<void> {
  return new Promise((resolve) => {
    const goOn = () => {
      stopClock()
      stopListening()
      resolve()
    }
    const stopClock = clock.after(ms, goOn)
    const stopListening = onLineBack(goOn)
  })
}
