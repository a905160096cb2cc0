import { onScopeDispose, ref } from 'vue'
import { onResize, windowInfo } from '@/kit/device'

/** Of a lesson's cover, or of the video in its place, in px: as high as the window has room for. */
export function useCoverHeight() {
  const height = ref(0)
  const measure = () => {
    const info = windowInfo()
    height.value = Math.round(Math.min(0.5625 * info.width, 0.6 * info.height))
  }
  measure()
  onScopeDispose(onResize(measure))
  return height
}
