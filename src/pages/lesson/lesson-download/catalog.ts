/*
 * Offers the sections of a lesson that can be downloaded. The caller starts `load`; once the
 * service has answered with chapters, `chapters` shows those, and until then the download records,
 * if there are any and the wait is over. When the connection comes back without a catalog, the
 * watcher loads again.
 */
import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import { systemClock } from '@/core/clock'
import { connectionUiState } from '@/network/connection/connection-state'
import { toUserErrorText } from '@/network/user-error-text'
import { lessonApi } from '@/page-services'
import type { DownloadRecord } from '@/services/downloads/download-records'
import type { WantedSection } from '@/services/downloads/lesson-downloads'
import { sectionKind } from '../video/section-kinds'

const patienceMs = 1500

interface Chapter {
  title: string
  sections: readonly WantedSection[]
}

/** What of a lesson can be downloaded; without an answer, what has been. */
export function useDownloadCatalog(pid: string, downloads: { readonly records: readonly DownloadRecord[] }) {
  const catalog = shallowRef<readonly Chapter[] | null>(null)
  // True from the start, so the watcher does nothing before the caller's first `load` has ended.
  const loading = ref(true)
  const error = ref('')
  const isLate = ref(false)

  const chapters = computed((): readonly Chapter[] => {
    if (catalog.value) return catalog.value
    return isLate.value && downloads.records.length ? [{ title: '已缓存课时', sections: downloads.records }] : []
  })

  async function load(): Promise<void> {
    loading.value = true
    error.value = ''
    const showCached = () => {
      isLate.value = true
    }
    // Offline there is no point in waiting out the 1500 ms before the records are shown.
    if (connectionUiState.offline) showCached()
    const cancel = systemClock.after(patienceMs, showCached)
    const nodes = await lessonApi.fetchLessonCatalog(pid).catch((failure: unknown) => {
      error.value = toUserErrorText(failure, '加载失败，请重试')
      return []
    })
    cancel()
    showCached()
    // A failure arrives here as an empty list too, and leaves an earlier catalog in place.
    if (nodes.length) {
      catalog.value = nodes.map(({ title, sections }) => ({
        title,
        sections: sections
          .filter((section) => Number(section.tid) === 0 && sectionKind(section.sectiontype)?.plays)
          .map(({ id, title: stitle, videotime, videosize, sectiontype }) => ({ sid: String(id), stitle, videotime, videosize, sectiontype })),
      })).filter(({ sections }) => sections.length)
    }
    loading.value = false
  }

  watch(() => connectionUiState.offline, (offline) => {
    if (!offline && !catalog.value && !loading.value) void load()
  })

  return proxyRefs({ chapters, loading, error, load, isFromService: computed(() => catalog.value !== null) })
}
