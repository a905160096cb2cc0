import { onScopeDispose } from 'vue'
import { on } from '@/kit/events'
import { onPage } from '@/kit/pages'
import type { eventCollected, eventRecordSaved } from '@/network/records/record-service'

/** What changes on a page above this one is read anew when the user comes back; changes of its own a page shows by itself. */
export function onChangeAbove(event: typeof eventCollected | typeof eventRecordSaved, refresh: () => void): void {
  let [isCovered, isStale] = [false, false]
  onScopeDispose(on(event, () => void (isStale ||= isCovered)))
  onPage({
    onHide: () => void (isCovered = true),
    onShow() {
      if (isStale) refresh()
      isCovered = isStale = false
    },
  })
}
