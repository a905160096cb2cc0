import { matchRecordRowVm, playerSideRowVm, type RecordRowVm } from '@/components/records/record-row'
import { numberOf } from '@/core/json'
import type { GameTree, JudgedTree, MistakeKind, Role } from '@/core/protocol/trees'
import type { Query } from '@/kit/pages'
import { lessonsByFenRows, type PositionLesson } from '@/network/lessons/position-lessons'
import { allRowsOf } from '@/network/list-page'
import { normalizeKjCategories, normalizeMistakeFens, type KjCategory, type MistakeFen } from '@/network/practice/tutor-rows'
import { treeService } from '@/page-services'
import { safeDecodeParam } from '@/utils/page-param'
import { usePagedList, type PagedList } from '@/utils/paged-list'
import { currentUid } from '@/utils/stored'
import { ensureSocketConnected } from '@/wiring'

/** Whose games the page is about: all masters', or those of somebody whose play is judged. */
export interface TutorSource {
  cateType: Extract<GameTree, JudgedTree | 'players'>
  readonly infoUid: number
  title: string
}

export function readTutorSource({ cateType, infoUid, name }: Query): TutorSource {
  const id = Math.max(0, numberOf(infoUid))
  if (cateType === 'players') return { cateType, infoUid: 0, title: '布局库' }
  if (cateType === 'player') return { cateType, infoUid: id, title: safeDecodeParam(name) || '棋手私教' }
  if (cateType === 'user_AI') return { cateType, infoUid: id, title: safeDecodeParam(name) || 'AI棋手' }
  return {
    cateType: 'user_s',
    title: 'AI私教',
    // He may log in only now.
    get infoUid() {
      return id || numberOf(currentUid())
    },
  }
}

export type Tutor = ReturnType<typeof createTutor>

/** The lists that a tutor has: each is asked for when it is loaded. */
export function createTutor(source: TutorSource) {
  const { cateType } = source
  return {
    /** Openings; `pid` is the one whose branches they are, "0" for none. */
    categories: (pid: string, role: Role): PagedList<KjCategory> =>
      usePagedList(async () => {
        await ensureSocketConnected()
        const reply = await treeService.getUserKjCategories({ type: cateType, infoUid: source.infoUid, role, pid })
        return { rows: normalizeKjCategories(allRowsOf(reply)), finished: true }
      }),

    /** The games of an opening and its branches. */
    games: (cid: string, role: Role): PagedList<RecordRowVm> =>
      usePagedList(async (page) => {
        await ensureSocketConnected()
        const { rows, finished } = await treeService.getChessesByCid({ type: cateType, infoUid: source.infoUid, cid, role, page })
        return { rows: rows.map((game) => (source.infoUid > 0 ? playerSideRowVm(game, role === 'r') : matchRecordRowVm(game))), finished }
      }),

    lessons: (cid: string, role: Role): PagedList<PositionLesson> =>
      usePagedList(async () => {
        await ensureSocketConnected()
        const reply = await treeService.getLessonsByCid({ cid, role: cateType === 'players' ? null : role })
        return { rows: lessonsByFenRows(allRowsOf(reply)), finished: true }
      }),

    /** Mistakes of the middle game, missed mates, or mistakes in endings of a kind. */
    mistakes: (l_type: MistakeKind, c_type?: string): PagedList<MistakeFen> =>
      usePagedList(async (page) => {
        if (cateType === 'players') return { rows: [], finished: true }
        await ensureSocketConnected()
        const asked = { type: cateType, infoUid: source.infoUid, page, op: 'getFens', l_type, ...(c_type && { c_type }) } as const
        const { rows, finished } = await treeService.getMistakes(asked)
        return { rows: normalizeMistakeFens(rows), finished }
      }),
  }
}
