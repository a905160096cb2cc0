import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { lessonFacts, teacherFacts } from '@/components/lesson/lesson-facts'
import { Newest, renewed } from '@/core/late'
import { onPage } from '@/kit/pages'
import type { LessonDetail } from '@/network/lessons/lesson-api'
import type { CatalogChapter, CatalogSection, LessonRecord } from '@/network/lessons/lesson-rows'
import { toUserErrorText } from '@/network/user-error-text'
import { lessonApi } from '@/page-services'

export type Lesson = ReturnType<typeof useLesson>

/** The lesson of a page with its chapters, and what it is to this user. */
export function useLesson(id: string) {
  const detail = shallowRef<LessonDetail | null>(null)
  const catalog = shallowRef<readonly CatalogChapter[]>([])
  const loading = ref(false)
  const catalogLoading = ref(false)
  const catalogError = ref('')
  const catalogs = new Newest()

  const facts = computed(() => lessonFacts(detail.value ?? { lesson: {} }))
  const teacher = computed(() => teacherFacts(detail.value ?? { teacher: {} }))
  const isbuy = computed(() => detail.value?.isbuy ?? 0)
  /** Of all chapters, in their order. */
  const sections = computed(() => catalog.value.flatMap((chapter) => chapter.sections.map((section) => ({ section, group: chapter.title }))))

  /** What was shown stays until there is an answer, and when none comes. */
  async function loadDetail(): Promise<void> {
    detail.value = await lessonApi.fetchLessonDetail(id).catch(() => detail.value)
  }

  async function loadCatalog(): Promise<void> {
    const isNewest = catalogs.begin()
    catalogLoading.value = true
    catalogError.value = ''
    try {
      const chapters = await lessonApi.fetchLessonCatalog(id)
      if (isNewest()) catalog.value = chapters
    } catch (error) {
      if (isNewest()) catalogError.value = toUserErrorText(error, '加载失败，请重试')
    } finally {
      if (isNewest()) catalogLoading.value = false
    }
  }

  const load = renewed(async () => {
    loading.value = true
    await Promise.all([loadDetail(), loadCatalog()])
    loading.value = false
  })

  let hidden = false
  onPage({
    onHide() {
      hidden = true
    },
    /** What he has learned on another page counts, and is where he goes on. */
    onShow: () => void (hidden && isbuy.value > 0 && load()),
  })

  return proxyRefs({
    id,
    detail,
    catalog,
    loading,
    catalogLoading,
    /** Why its last read failed. */
    catalogError,
    loadCatalog,
    facts,
    teacher,
    isbuy,
    sections,
    load,
    /** Whether this user may watch it, or practise it. */
    allows: ({ isFree }: CatalogSection) => isbuy.value > 0 || facts.value.isFree || isFree === 1,
    /** He has just left it there, or seen all of it. */
    showPlace(place: LessonRecord, isOver: boolean): void {
      if (detail.value) detail.value = { ...detail.value, record: place }
      const shown = (section: CatalogSection) => (isOver && section.id === place.sectionid ? { ...section, userLearnRatio: 100 } : section)
      catalog.value = catalog.value.map((chapter) => ({ ...chapter, sections: chapter.sections.map(shown) }))
      if (isbuy.value > 0) void loadCatalog()
    },
    showCollected(collected: boolean): void {
      if (detail.value) detail.value = { ...detail.value, isCollect: collected ? 1 : 0 }
    },
  })
}
