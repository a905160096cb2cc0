/*
 * Loads the user's collected positions page by page, and their tags, for display. Both loaders
 * wait for the socket before they ask `recordService`, and fail if either step does. Replies are
 * treated as loosely typed: each field is converted before it reaches a caller.
 */
import { numberOf, records, textOf, type FieldsOf } from '@/core/json'
import type { CollectedPosition, PositionTag } from '@/core/protocol/collections'
import { allRowsOf } from '@/network/list-page'
import type { Side } from '@/rules/board'
import { parsePosition } from '@/rules/position'
import { formatDateTime } from '@/utils/dates'
import type { ListPage } from '@/utils/paged-list'
import { ensureSocketConnected, recordService } from '@/wiring'

export interface CollectedRow {
  id: number
  fen: string
  /** To move. */
  side: Side
  /** Seen from black's side. */
  reverse: boolean
  remark: string
  date: string
  tags: Pick<PositionTag, 'id' | 'name'>[]
  /**
   * 0 is the main folder, as in the folder tabs.
   */
  folder: number
}

/** By tag or words from all folders, else from one folder. */
export type PositionFilter = { tagid: number } | { keyword: string } | { catid: number }

/**
 * The text is trimmed once and used for both `fen` and `side`, so a row of mere spaces ends up
 * with an empty `fen`, by which the loader drops it. `reverse` counts as set when it is `true` or
 * reads as 1.
 */
function collectedRow({ id, fen, reverse, remark, addtime, tags, catid }: FieldsOf<CollectedPosition>): CollectedRow {
  const position = textOf(fen).trim()
  return {
    id: numberOf(id),
    fen: position,
    side: parsePosition(position).side,
    reverse: reverse === true || numberOf(reverse) === 1,
    remark: textOf(remark),
    date: addtime ? formatDateTime(addtime, 'YYYY-MM-DD') : '',
    tags: records<PositionTag>(tags).map((tag) => ({ id: numberOf(tag.id), name: textOf(tag.name) })),
    folder: numberOf(catid),
  }
}

/**
 * Rows without a position are dropped after the page has arrived, so a page may hold fewer than
 * `psize` rows. Whether more follows is therefore told by `finished` and not by the number of
 * rows.
 */
export async function loadCollectedPositions(filter: PositionFilter, page: number, psize: number): Promise<ListPage<CollectedRow>> {
  await ensureSocketConnected()
  const { rows, finished } = await recordService.getCollects({ type: 'fen', page, psize, ...filter })
  return { rows: rows.map(collectedRow).filter(({ fen }) => fen), finished }
}

export async function loadPositionTags(): Promise<PositionTag[]> {
  await ensureSocketConnected()
  return allRowsOf(await recordService.dealFenTag({ type: 'getList' })).map(({ id, name, nums }) => ({ id: numberOf(id), name: textOf(name), nums: numberOf(nums) }))
}
