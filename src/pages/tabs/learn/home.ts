import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { interestChangeEvent } from '@/components/lesson/interest-change'
import { record } from '@/core/json'
import { Newest } from '@/core/late'
import { toast } from '@/kit/dialogs'
import { on } from '@/kit/events'
import { readLearnHome, type DaySection } from '@/network/lessons/learn-rows'
import { normalizeLessonRows, type LessonRow } from '@/network/lessons/lesson-rows'
import { toUserErrorText } from '@/network/user-error-text'
import { learnApi } from '@/page-services'
import { swrMerge, swrRead, userScopedKey } from '@/utils/kept/swr'

/** Sections that show so many lessons may have more. */
const shortSection = 4
const byInterest = 'user'

export type LearnHomeFeature = ReturnType<typeof useLearnHome>

/** What the learn tab shows: at once as this device knew it last, then as the service has it now. */
export function useLearnHome() {
  const home = shallowRef(readLearnHome(null))
  /** As they were sent, by the type of their tab: so they are kept, too. */
  const lists = shallowRef<Readonly<Record<string, unknown>>>({})
  /** The lessons that a section of the day was unfolded to, by its id. */
  const unfolded = shallowRef<Readonly<Record<string, readonly LessonRow[]>>>({})
  const catIndex = ref(0)
  const booting = ref(true)
  const loadingList = ref<'' | 'first' | 'next'>('')
  const listError = ref('')
  /** The last lesson whose bar was closed: only another one brings it back. */
  const closedRecord = ref('')
  const showReg = ref(false)

  const newestHome = new Newest()
  const newestList = new Newest()
  /** The page of each tab to ask for next. */
  const pages = new Map<string, number>()
  /** Where the shown user's copy is kept, null for visitors. */
  let place: string | null = ''

  const recordName = computed(() => {
    const { lessontitle = '', sectiontitle = '' } = home.value.record ?? {}
    return lessontitle && `${lessontitle} ${sectiontitle}`
  })
  const type = computed(() => home.value.category[catIndex.value]?.type ?? '')
  const currentCatList = computed(() => normalizeLessonRows(lists.value[type.value]))
  const lessons = computed(() => home.value.lessons.map((section) => ({ ...section, lesson: allOf(section) })))

  /** Their order may have changed since it was unfolded. */
  function allOf({ recid, lesson }: DaySection): LessonRow[] {
    const more = unfolded.value[recid] ?? []
    return [...lesson, ...more.filter(({ id }) => !lesson.some((first) => first.id === id))]
  }

  /** Another user finds nothing of the one before. */
  function restore(): void {
    const next = userScopedKey('learnHome')
    if (next === place) return
    place = next
    newestHome.cancel()
    newestList.cancel()
    const known = record(swrRead(place))
    home.value = readLearnHome(known.home)
    lists.value = record(known.lists)
    unfolded.value = {}
    pages.clear()
    loadingList.value = ''
    closedRecord.value = ''
    showReg.value = false
    booting.value = known.home === undefined
  }

  function keepLists(next: Readonly<Record<string, unknown>>): void {
    lists.value = next
    swrMerge(place, { lists: next }, { persist: true })
  }

  async function loadList(wanted: 'first' | 'next'): Promise<void> {
    const tab = type.value
    if (!tab) return
    const isNewest = newestList.begin()
    loadingList.value = wanted
    listError.value = ''
    try {
      const { list, page } = await learnApi.fetchTagLessons(tab, wanted === 'next' ? pages.get(tab) : 1)
      if (!isNewest()) return
      pages.set(tab, page)
      if (wanted === 'first' || normalizeLessonRows(list).length) keepLists({ ...lists.value, [tab]: list })
    } catch (error) {
      if (!isNewest()) return
      if (wanted === 'next') toast(toUserErrorText(error))
      else listError.value = toUserErrorText(error)
    } finally {
      if (isNewest()) loadingList.value = ''
    }
  }

  /** What can't be loaded stays as it was. */
  async function init(): Promise<void> {
    restore()
    const isNewest = newestHome.begin()
    const asked = type.value
    const listed = loadList('first')
    try {
      const sent = await learnApi.fetchLearnHome()
      if (!isNewest() || !sent) return
      // The service speaks of the gift once a day: until the user has answered, it stays.
      const gift = showReg.value ? home.value.regGive : null
      const fresh = readLearnHome(sent)
      home.value = { ...fresh, regGive: fresh.regGive ?? gift }
      if (!type.value) catIndex.value = 0
      booting.value = false
      showReg.value = true
      swrMerge(place, { home: sent }, { persist: true })
      await (type.value === asked ? listed : loadList('first'))
    } catch (error) {
      console.warn('[learn]', error)
    } finally {
      if (isNewest()) booting.value = false
    }
  }

  onScopeDispose(on(interestChangeEvent, () => {
    const { [byInterest]: _outdated, ...others } = lists.value
    keepLists(others)
  }))

  restore()

  return proxyRefs({
    home,
    lessons,
    catIndex,
    currentCatList,
    booting,
    /** Why the list of the tab isn't there. */
    listError,
    catLoading: computed(() => loadingList.value === 'first'),
    loadingShow: computed(() => loadingList.value === 'next'),
    /** The way back to the last lesson lies on the page. */
    isRecordShown: computed(() => recordName.value !== closedRecord.value),
    dismissRecord(): void {
      closedRecord.value = recordName.value
    },
    showReg,
    init,
    /** Anew from the first tab on. */
    refresh(): Promise<void> {
      catIndex.value = 0
      unfolded.value = {}
      return init()
    },
    onCatTab(index: number): void {
      catIndex.value = index
      if (!currentCatList.value.length) void loadList('first')
    },
    exchange: () => loadList('next'),
    canUnfold: ({ recid, lesson }: DaySection) => recid !== '' && lesson.length === shortSection && !(recid in unfolded.value),
    async unfold({ recid }: DaySection): Promise<void> {
      try {
        const more = await learnApi.fetchMoreDayLessons(recid)
        unfolded.value = { ...unfolded.value, [recid]: more }
      } catch (error) {
        toast(toUserErrorText(error))
      }
    },
    async claimGift(): Promise<void> {
      showReg.value = false
      try {
        const message = await learnApi.claimGift(home.value.regGive?.link ?? '')
        if (message) toast(message)
      } catch (error) {
        // It is offered once a day: who got no answer may try again now.
        showReg.value = true
        toast(toUserErrorText(error))
      }
    },
  })
}
