import { numberOf, records, textOf } from '@/core/json'
import type { TreeMove, Wdl } from '@/core/protocol/trees'
import type { Board } from '@/rules/board'
import { parseMoveCoords, toDigitMove } from '@/rules/move-text'
import { stepToChinese } from '@/rules/notation'
import { normalizeWdl, wdlTotal } from '@/utils/wdl'

/** A move that was played from a position, with how its games ended for the side whose tree it is. */
export interface TreeMoveItem extends Wdl {
  /** Four digits. */
  move4: string
  moveCn: string
  /** The opening that it completes, "" for none. */
  kj: string
  /** Games with the commonest move, by which the bars of all are measured. */
  total: number
  /** Lessons, or chapters of one, that go on from here. */
  nums: number
}

/** The moves as they came: the commonest first. */
export function readLayer(data: unknown, board: Board): TreeMoveItem[] {
  const rows = records<TreeMove>(data)
    .map((row) => ({ ...row, move4: toDigitMove(textOf(row.move)), counts: normalizeWdl(row.result) }))
    .filter(({ move4 }) => parseMoveCoords(move4))
  const total = rows.length ? wdlTotal(rows[0].counts) : 0
  return rows.map(({ move4, counts, kj, nums }) => ({
    ...counts, move4, moveCn: stepToChinese(board, move4) || move4, kj: textOf(kj || '').trim(), total, nums: numberOf(nums),
  }))
}
