import { computed, shallowRef, watch, type Component, type ComputedRef, type Ref } from 'vue'
import { toast } from '@/kit/dialogs'

/** For what every page carries and few ever open: its views come when they are wanted first. `giveUp` takes the wish back. */
export function useLaterView<View extends Component>(wanted: Ref<boolean>, load: () => Promise<{ default: View }>, giveUp: () => void): ComputedRef<View | undefined> {
  const loaded = shallowRef<{ default: View } | null>(null)
  watch(wanted, async (isWanted) => {
    if (!isWanted || loaded.value) return
    try {
      loaded.value = await load()
    } catch {
      toast('网络不太好，请稍后重试')
      giveUp()
    }
  })
  return computed(() => loaded.value?.default)
}
