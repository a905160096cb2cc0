/*
 * Checks a pushed move against the held record and builds the next record from it, leaving the old
 * one untouched. The step number is compared first, then the board before the move, and last the
 * rules.
 */
import { isPlainObject } from '@/core/json'
import type { MovePush, Pair, PlayerTime } from '@/core/protocol/room'
import { isSameBoard } from '@/rules/board'
import { mayPlay } from '@/rules/legality'
import { joinStep4 } from '@/rules/move-text'
import { parsePosition, positionAfter, type Position } from '@/rules/position'
import { numberOr } from '@/rules/value'
import { readWireMove } from '@/rules/wire-move'
import { playDataStep, type HeldPlayData } from './play-data'

/**
 * The record after a move that follows it directly. A move that it holds already changes nothing; every other one shows
 * that something is missing, and the record has to be read anew.
 */
export function mergeChessMovePush(playData: HeldPlayData | null, push: MovePush): HeldPlayData | 'duplicate' | 'gap' {
  const step = playDataStep(playData)
  const index = numberOr(push.movesIndex, null)
  if (!playData || step === null || index === null) return 'gap'
  // With step 12 held, index 12 is a duplicate, 13 may follow, and both 14 and 11 are gaps.
  if (index === step) return 'duplicate'
  const move = readWireMove(push.move_chess_data)
  const { position } = playData
  if (index !== step + 1 || !move || !position || !follows(position, push) || !mayPlay(position, move)) return 'gap'
  return {
    ...playData,
    move_chess_step: index,
    current_user: push.current_user,
    position: positionAfter(position, move),
    lastMove: move,
    moves: `${playData.moves ?? ''}${joinStep4(move.from.x, move.from.y, move.to.x, move.to.y)}`,
    player_times: withMoversTime(playData.player_times, push),
  }
}

/**
 * A push without a previous board passes here; step and rules alone decide then.
 */
function follows({ board }: Position, { prev_board: before }: MovePush): boolean {
  return !before || isSameBoard(parsePosition(before).board, board)
}

function withMoversTime(times: Pair<PlayerTime> | undefined, { move_chess_user: mover, player_time: time }: MovePush) {
  // Without a usable time the old pair stays the same object, by which `changedRoom` knows to
  // leave the clocks as they are.
  if (!times || !isPlainObject(time)) return times
  const changed: Pair<PlayerTime> = [...times]
  changed[mover] = time
  return changed
}
