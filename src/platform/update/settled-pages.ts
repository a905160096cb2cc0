/*
 * Polls the page stack every 100 ms until it isn't empty and has stayed the same for 600 ms, or
 * gives up after about 6 s.
 */
import type { Clock } from '@/core/clock'
import { pause } from '@/core/late'
import { getPages } from '@/kit/pages'

const lookMs = 100
const quietMs = 600
const longestMs = 6000

/** Waits until nobody opens pages any more; not for ever. */
export async function waitPageStackSettled(clock: Clock): Promise<{ settled: boolean; waited: number }> {
  const began = clock.now()
  let [seen, since] = [getPages(), began]
  for (;;) {
    await pause(clock, lookMs)
    const waited = clock.now() - began
    // Compares by identity, so getPages must return the same array while nothing changes. Any
    // change starts the quiet time again.
    if (getPages() !== seen) [seen, since] = [getPages(), clock.now()]
    if (seen.length > 0 && clock.now() - since >= quietMs) return { settled: true, waited }
    if (waited >= longestMs) return { settled: false, waited }
  }
}
