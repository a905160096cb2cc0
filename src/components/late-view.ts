import { computed, shallowRef, watch, type ComputedRef } from 'vue'
import { toast } from '@/kit/dialogs'

/**
 * For a view that every page carries and few ever open: its code comes with the first opening, when `opening` becomes true.
 * The user hears when it doesn't come; `giveUp` takes back what was to open, and the next opening tries again.
 */
export function useLateView<View>(opening: () => unknown, load: () => Promise<{ default: View }>, giveUp: () => void): ComputedRef<View | null> {
  const loaded = shallowRef<{ default: View } | null>(null)
  watch(opening, async (wanted) => {
    if (!wanted || loaded.value) return
    try {
      loaded.value = await load()
    } catch {
      toast('网络不太好，请稍后重试')
      giveUp()
    }
  }, { immediate: true })
  return computed(() => loaded.value?.default ?? null)
}
