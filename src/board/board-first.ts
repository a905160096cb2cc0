import { onScopeDispose, proxyRefs, ref } from 'vue'
import { systemClock } from '@/core/clock'
import { idle, painted } from '@/kit/screen/frames'

/** A page doesn't wait longer for its board. */
const patienceMs = 400

/** The order in which a page appears whose board matters most: no single step is long enough to be felt. */
export function useBoardFirst() {
  const around = ref(false)
  const later = ref(false)
  const stopWaiting = systemClock.after(patienceMs, () => void (around.value = true))
  onScopeDispose(stopWaiting)

  return proxyRefs({
    /** What stands around the board may come. */
    around,
    /** Nothing else is to do: what is opened later can be made ahead. */
    later,
    async onBoardReady(): Promise<void> {
      await painted()
      stopWaiting()
      around.value = true
      await idle()
      later.value = true
    },
  })
}
