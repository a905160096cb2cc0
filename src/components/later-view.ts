import { shallowRef, watch, type ShallowRef } from 'vue'
import { toast } from '@/kit/dialogs'

/** A view whose code comes when it is first wanted. Where it can't be had, the wish is given up, and the next one asks again. */
export function useLaterView<View>(wanted: () => boolean, load: () => Promise<{ default: View }>, giveUp: () => void): ShallowRef<View | null> {
  const view = shallowRef<View | null>(null)
  watch(wanted, async (isWanted) => {
    if (!isWanted || view.value) return
    try {
      view.value = (await load()).default
    } catch {
      toast('网络不太好，请稍后重试')
      giveUp()
    }
  })
  return view
}
