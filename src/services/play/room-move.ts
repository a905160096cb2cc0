import { isPlainObject } from '@/core/json'
import type { MovePush, Pair, PlayerTime } from '@/core/protocol/room'
import { boardPartOf, sideLetter } from '@/rules/fen'
import { joinStep4 } from '@/rules/move-text'
import { applyMoveToFen } from '@/rules/play-move'
import { numberOr } from '@/rules/value'
import { readWireMove } from '@/rules/wire-move'
import { playDataFen, playDataStep, type HeldPlayData } from './play-data'

/**
 * The record after a move that follows it directly. A move that it holds already changes nothing; every other one shows
 * that something is missing, and the record has to be read anew.
 */
export function mergeChessMovePush(playData: HeldPlayData | null, push: MovePush): HeldPlayData | 'duplicate' | 'gap' {
  const step = playDataStep(playData)
  const index = numberOr(push.movesIndex, null)
  if (!playData || step === null || index === null) return 'gap'
  if (index === step) return 'duplicate'
  const move = readWireMove(push.move_chess_data)
  const before = playDataFen(playData)
  if (index !== step + 1 || !move || !follows(before, push)) return 'gap'
  const digits = joinStep4(move.from.x, move.from.y, move.to.x, move.to.y)
  const board = applyMoveToFen(before, digits)
  if (board === before) return 'gap'
  return {
    ...playData,
    move_chess_step: index,
    current_user: push.current_user,
    prevMove: push.move_chess_data,
    chessid_map: `${board} ${sideLetter(push.current_user === 1 ? 'black' : 'red')}`,
    moves: `${playData.moves ?? ''}${digits}`,
    player_times: withMoversTime(playData.player_times, push),
  }
}

function follows(before: string, { prev_board: board }: MovePush): boolean {
  return !board || boardPartOf(board) === boardPartOf(before)
}

function withMoversTime(times: Pair<PlayerTime> | undefined, { move_chess_user: mover, player_time: time }: MovePush) {
  if (!times || !isPlainObject(time)) return times
  const changed: Pair<PlayerTime> = [...times]
  changed[mover] = time
  return changed
}
