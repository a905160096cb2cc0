import { computed, ref, type WritableComputedRef } from 'vue'
import { textOf } from '@/core/json'
import { currentUid, stored } from '@/utils/stored'

/**
 * What a user types in this place: until he sends it, it is there again whenever he comes back, also after a restart.
 * `original` is what stands there without him: he gets it as it is by then.
 */
export function typedText(place: string, original = (): string => ''): WritableComputedRef<string> {
  const kept = stored(`velk_typed:${place}`, { read: textOf })
  const uid = currentUid()
  const text = ref(uid && kept.read())
  return computed({
    get: () => text.value,
    // Not by a watcher: what is sent may arrive when its page is closed.
    set(typed) {
      text.value = typed
      if (!uid || uid !== currentUid()) return
      if (typed && typed !== original()) kept.write(typed)
      else kept.remove()
    },
  })
}
