import { computed, onScopeDispose, proxyRefs, shallowRef } from 'vue'
import { on } from '@/kit/events'
import { onPage } from '@/kit/pages'
import { downloadStatus } from '@/services/downloads/download-records'
import { downloadUpdateEvent } from '@/services/downloads/lesson-downloads'
import { lessonDownloads } from '@/wiring'

/** What of a lesson is on the device, or on its way there. */
export function useSectionDownloads(pid: string) {
  const records = shallowRef(lessonDownloads.listDownloadRecords(pid))
  const read = () => {
    records.value = lessonDownloads.listDownloadRecords(pid)
  }
  onScopeDispose(on(downloadUpdateEvent, (changed) => changed.pid === pid && read()))
  // Another window may have gone on with it.
  onPage({ onShow: read })

  return proxyRefs({
    records,
    /** By the sections' ids. */
    bySection: computed(() => Object.fromEntries(records.value.map((record) => [record.sid, record]))),
    hasSome: computed(() => records.value.some(({ status }) => status === downloadStatus.done)),
  })
}
