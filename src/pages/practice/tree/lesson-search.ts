/*
 * Looks up the lessons, or the chapters of one lesson, that contain a position, and holds the
 * state of the popup that lists them. The kind of tree decides at the start which of two lists a
 * search fills. Both go through `search`, which answers a repeated query from a map shared by all
 * users of the module. A listed lesson can then be asked for its own chapters with the position
 * last searched for.
 */
import { proxyRefs, ref } from 'vue'
import { openLesson } from '@/components/lesson/lesson-page'
import type { PlainObject } from '@/core/json'
import type { LessonTreeQuery } from '@/core/protocol/trees'
import { lessonsByFenRows, normalizeChapterList, type PositionChapter, type PositionLesson } from '@/network/lessons/position-lessons'
import { allRowsOf } from '@/network/list-page'
import { treeService } from '@/page-services'
import type { TreeMoveItem } from '@/services/practice/opening-layer'
import { isLessonTree, type OpeningTreeSession, type TreeSource } from '@/services/practice/opening-tree-session'
import { featureFlags } from '@/utils/feature-flags'
import { usePagedList } from '@/utils/paged-list'
import { ensureSocketConnected } from '@/wiring'

/** What was found, for as long as the app runs. */
const found = new Map<string, readonly PlainObject[]>()

/**
 * Asks the service once per query as long as something was found. A failed request throws before
 * anything is stored, and empty results are left out too, so both are asked again next time.
 */
async function search(query: LessonTreeQuery): Promise<readonly PlainObject[]> {
  // The key depends on the order of the properties as well as their values. The callers below
  // write theirs in the same order; one that didn't would miss what is already known.
  const key = JSON.stringify(query)
  const known = found.get(key)
  if (known) return known
  await ensureSocketConnected()
  const rows = allRowsOf(await treeService.getQpzj(query))
  if (rows.length) found.set(key, rows)
  return rows
}

export type LessonSearch = ReturnType<typeof useLessonSearch>

/** Finds what is taught about a position: lessons, or in the tree of one lesson its chapters. */
export function useLessonSearch(session: OpeningTreeSession, { cateType, infoUid }: TreeSource) {
  const isOneLesson = cateType === 'l'
  const open = ref(false)
  const title = ref('')
  const anywhere = { fen: '' }

  // The answer comes whole, so the page number goes unused and the list is finished after its
  // first load.
  const lessons = usePagedList(async (_page, { fen }) => {
    const rows = await search({ type: 'all', lid: infoUid, infoUid, op: 'getLessonsByFen', fen })
    return { rows: lessonsByFenRows(rows), finished: true }
  }, anywhere)

  async function chaptersOf(lesson: number, fen: string): Promise<PositionChapter[]> {
    // The lesson's id goes into both `lid` and `infoUid`, while `type` tells whether the search
    // began in the tree of one lesson.
    const rows = await search({ type: isOneLesson ? 'l' : 'all', lid: lesson, infoUid: lesson, op: 'getSectionsBylid', fen })
    return normalizeChapterList(rows)
  }
  const chapters = usePagedList(async (_page, { fen }) => ({ rows: await chaptersOf(infoUid, fen), finished: true }), anywhere)

  function openLessonPopup(heading: string, fen: string): void {
    title.value = heading
    open.value = true
    // The heading and the popup are set first, so the popup is open while the list loads. The
    // promise is dropped; failures show in the list's `error`.
    void (isOneLesson ? chapters : lessons).applyFilters({ fen })
  }

  return proxyRefs({
    /** What is looked for; "" in the trees of games. */
    noun: isLessonTree(cateType) && featureFlags.lesson ? (isOneLesson ? '章节' : '课程') : '',
    isOneLesson,
    open,
    title,
    lessons,
    chapters,
    openLessonPopup,
    searchHere: () => openLessonPopup('当前局面', session.currentTotalFen()),
    searchNodeLesson: ({ move4, moveCn }: TreeMoveItem) => openLessonPopup(moveCn, session.nodeTotalFen(move4)),
    /** The chapters of a listed lesson that have the position. */
    loadSections: ({ id }: PositionLesson) => chaptersOf(Number(id) || 0, lessons.filters.fen),
    // Chapters from the tree of one lesson come without a lesson, and then the tree's own id names
    // it.
    openLessonSection(section: PositionChapter, lesson?: PositionLesson): void {
      openLesson(lesson?.id ?? infoUid, { sid: section.id })
    },
  })
}
