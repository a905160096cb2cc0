import { ref } from 'vue'
import { onResize, windowInfo } from '@/kit/device'

/** The inset that bars and fixed views keep free at the top, in px. */
export const safeTop = ref(0)

/** Called once at launch; the inset changes when the phone is turned. */
export function followSafeTop(): void {
  const measure = () => {
    safeTop.value = windowInfo().safeTop
  }
  measure()
  onResize(measure)
}
