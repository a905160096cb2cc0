/*
 * Holds the popup that lists the games in which a chosen move was played. `show` sets the heading
 * and filters the list by the move; the list then fetches page by page through the session and
 * turns each row into the form that the record rows use.
 */
import { proxyRefs, ref } from 'vue'
import { matchRecordRowVm, type RecordRowVm } from '@/components/records/record-row'
import { textOf, type FieldsOf } from '@/core/json'
import type { TreeGame } from '@/core/protocol/trees'
import type { TreeMoveItem } from '@/services/practice/opening-layer'
import type { OpeningTreeSession } from '@/services/practice/opening-tree-session'
import { usePagedList } from '@/utils/paged-list'

export type RelatedGames = ReturnType<typeof useRelatedGames>

/** The games that went on with a move of the tree. */
export function useRelatedGames(session: OpeningTreeSession) {
  const open = ref(false)
  const title = ref('')
  const list = usePagedList<RecordRowVm, { move: string }>(async (page, { move }) => {
    const { rows, finished } = await session.fetchRelatedChesses(move, page)
    // Rows without an id are dropped after the fetch, so a page may come out shorter, even empty.
    // Whether more follow is therefore taken from the session and not from the number of rows.
    return { rows: rows.map(relatedRecordRow).filter(({ id }) => id), finished }
  }, { move: '' })

  return proxyRefs({
    open,
    title,
    list,
    show({ move4, moveCn }: TreeMoveItem): void {
      title.value = moveCn
      open.value = true
      void list.applyFilters({ move: move4 })
    },
  })
}

/** Without an event a game goes by its title. */
function relatedRecordRow(row: FieldsOf<TreeGame>): RecordRowVm {
  // Text of blanks counts as missing: a `redname` of two spaces becomes 红方.
  const text = (value: unknown, missing: string) => textOf(value).trim() || missing
  return matchRecordRowVm({
    ...row, eventName: text(row.eventName, textOf(row.title)), redname: text(row.redname, '红方'), blackname: text(row.blackname, '黑方'),
  })
}
