import { phone } from '@/kit/phone'

let wanted = false
let lock: WakeLockSentinel | null = null

/** Browsers drop the lock whenever the page is hidden. */
async function take(): Promise<void> {
  if (lock && !lock.released) return
  const taken = await navigator.wakeLock.request('screen')
  if (wanted && (!lock || lock.released)) lock = taken
  else await taken.release()
}

async function drop(): Promise<void> {
  const held = lock
  lock = null
  await held?.release()
}

function takeAgain(): void {
  // Refused on the way back: the next claim tries once more.
  if (wanted && document.visibilityState === 'visible') take().catch(() => undefined)
}

/** Rejects when the platform refuses, as browsers do on a page that came unencrypted. */
export async function keepScreenOn(on: boolean): Promise<void> {
  if (phone) return phone.keepScreenOn(on)
  wanted = on
  if (!on) return drop()
  if (typeof navigator === 'undefined' || !('wakeLock' in navigator)) throw new Error('This browser has no wake lock')
  document.addEventListener('visibilitychange', takeAgain)
  await take()
}
