/*
 * Offers lessons to send in a chat under three tabs: bought, collected and found by search. Each
 * source has its own row shape, and all of them are turned into pick items holding a share card,
 * so the picker can treat them alike. The cards from the lists may lack details, which complete
 * fetches for a chosen one.
 */
import { computed, proxyRefs, ref } from 'vue'
import { lessonCardDesc } from '@/components/lesson/lesson-card'
import { lessonFacts, teacherFacts } from '@/components/lesson/lesson-facts'
import { normalizeShareCard, type ShareCard } from '@/core/protocol/share-card'
import { normalizeLessonRow, type LessonRow, type MyLessonRow, type MyLessonSeries } from '@/network/lessons/lesson-rows'
import { lessonApi } from '@/page-services'
import { lessonShareImage } from '@/services/share/share-info'
import type { ListPage } from '@/utils/paged-list'
import { accountService, ensureSocketConnected } from '@/wiring'
import { pickList, searchTab, type ContentPickItem, type ContentPicks } from './content-picks'

/**
 * Teacher and score are optional because not every source has them; they fall back to an empty
 * text and 0 when the description is built.
 */
type Pickable = Pick<LessonRow, 'id' | 'bookname' | 'image' | 'totalson'> & Partial<Pick<LessonRow, 'teacher' | 'score'>>

function lessonPickItem({ id, bookname, image, totalson, teacher = '', score = 0 }: Pickable): ContentPickItem {
  const desc = lessonCardDesc({ teacher, totalson, score })
  return { card: normalizeShareCard({ kind: 'lesson', id: String(id), title: bookname || '课程', desc, image: image || lessonShareImage }) }
}

/** A series that was bought stands for its lessons. */
function boughtItems(row: MyLessonRow | MyLessonSeries): ContentPickItem[] {
  // A series of three lessons becomes three items, so a page can yield more items than it has
  // rows. The id is replaced by lessonid, because the card has to point to the lesson and not to
  // the row of the purchase.
  return (row.type === 'series' ? row.lessons : [row]).map((lesson) => lessonPickItem({ ...lesson, id: lesson.lessonid }))
}

/** Adds who teaches it and what people think of it. */
async function complete(card: ShareCard): Promise<ShareCard> {
  // Completing is optional: when the detail is missing or the request fails, the card goes back as
  // it came and can still be sent.
  try {
    const detail = await lessonApi.fetchLessonDetail(card.id)
    if (!detail) return card
    const desc = lessonCardDesc({ ...lessonFacts(detail), teacher: teacherFacts(detail).name })
    // An empty new description doesn't overwrite the one from the list.
    return normalizeShareCard({ ...card, desc: desc || card.desc })
  } catch {
    return card
  }
}

/** Lessons: one's own, and all that there are. */
export function useLessonPicks() {
  const words = ref('')

  async function collected(page: number): Promise<ListPage<LessonRow>> {
    await ensureSocketConnected()
    const { rows, finished } = await accountService.getCollects('lesson', page)
    // Collected entries wrap the lesson in raw, so it is normalized here to the same row that a
    // search gives.
    return { rows: rows.map(({ raw }) => normalizeLessonRow(raw)), finished }
  }

  async function search(page: number): Promise<ListPage<LessonRow>> {
    // Without words no request is made, and the list is finished at once with no rows.
    return words.value ? lessonApi.searchLessons({ keyword: words.value, page }) : { rows: [], finished: true }
  }

  const bought = pickList((page) => lessonApi.fetchMyNewLessons({ page }), boughtItems)
  const kept = pickList(collected, (row) => [lessonPickItem(row)])
  const found = pickList(search, (row) => [lessonPickItem(row)])

  // words is passed on as a ref, so what the page writes to it is what search reads on its next
  // load and what decides the empty text of the search tab.
  return proxyRefs({
    title: '选择课程',
    placeholder: '搜索课程名',
    tabs: computed((): ContentPicks['tabs'] => [
      { key: 'bought', label: '已购', list: bought, emptyText: '还没有已购课程' },
      { key: 'collect', label: '收藏', list: kept, emptyText: '还没有收藏的课程' },
      searchTab(found, words.value),
    ]),
    words,
    complete,
  })
}
