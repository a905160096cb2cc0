import { onScopeDispose, proxyRefs, ref } from 'vue'
import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'
import { idle, painted } from '@/kit/screen/frames'

/** A page doesn't wait longer for its board. */
const patienceMs = 400

/** The order in which a page appears whose board matters most: no single step is long enough to be felt. */
export function useBoardFirst() {
  const around = ref(false)
  const later = ref(false)
  const stopWaiting = systemClock.after(patienceMs, () => void goOn())
  onScopeDispose(stopWaiting)

  async function goOn(): Promise<void> {
    stopWaiting()
    around.value = true
    await Promise.race([idle(), pause(systemClock, patienceMs)])
    later.value = true
  }

  return proxyRefs({
    /** What stands around the board may come. */
    around,
    /** Nothing else is to do, or has been for long enough: what is opened later can be made ahead. */
    later,
    onBoardReady: () => painted().then(goOn),
  })
}
