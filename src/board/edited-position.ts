import { localFailureErrno } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api-client'
import { otherSide, type RowBoard } from '@/rules/board'
import { parseFenBoard, sideOfPosition } from '@/rules/fen'
import { generalsFacing, isSideInCheck } from '@/rules/legality'
import { isPlacementLegal, maxPieceCounts, pieceNames, placementRuleMessage, tandemPawnMessage } from '@/rules/placement'
import { normalizeFenText } from '@/rules/position-text'

/** `error` is for the user; "" when there is nothing to tell him but that it failed. */
export type PositionCheck = { ok: true; fen: string } | { ok: false; error: string }

const countedLetters = [...'aAbBnNrRcCpP']

/** Whether a game can start from what the user has set up. */
export function validateEditFen(text: unknown): PositionCheck {
  const fen = normalizeFenText(text)
  const board = parseFenBoard(fen)
  if (!fen || countOf(board, 'K') !== 1 || countOf(board, 'k') !== 1) return refused('FEN 校验失败：局面不合法')
  const fault = misplaced(board) ?? surplus(board) ?? tandem(board)
  if (fault) return refused(fault)
  return generalsFacing(board) ? refused('FEN 校验失败：将帅照面') : { ok: true, fen }
}

/** The side that has just moved can't have left its general to be taken. */
export function checkOpeningNotInCheck(fen: string): PositionCheck {
  const waiting = otherSide(sideOfPosition(fen))
  return isSideInCheck(parseFenBoard(fen), waiting) ? refused('开局不能将') : { ok: true, fen }
}

/** Also asks the server whether its table of endings holds the position. */
export async function validateEndgameDbFen(api: Pick<ApiClient, 'callApiAsUser'>, text: unknown): Promise<PositionCheck> {
  const edited = validateEditFen(text)
  const opening = edited.ok ? checkOpeningNotInCheck(edited.fen) : edited
  if (!opening.ok) return opening
  try {
    const reply = await api.callApiAsUser('chess', 'iscjk', { fen: opening.fen })
    if (reply.errno === localFailureErrno) return refused(reply.message)
    return succeeded(reply) && reply.data ? opening : refused('残局库未收录该局面')
  } catch {
    return refused('')
  }
}

function refused(error: string): PositionCheck {
  return { ok: false, error }
}

function countOf(board: RowBoard, letter: string): number {
  return board.flat().filter((cell) => cell === letter).length
}

/** The first answer for a piece, row by row from black's side. */
function firstFault(board: RowBoard, faultOf: (letter: string, x: number, y: number) => string | null): string | null {
  for (const [y, row] of board.entries()) {
    for (const [x, letter] of row.entries()) {
      const fault = letter && faultOf(letter, x, y)
      if (fault) return fault
    }
  }
  return null
}

function misplaced(board: RowBoard): string | null {
  return firstFault(board, (letter, x, y) => (isPlacementLegal(letter, x, y) ? null : placementRuleMessage(letter, x, y)))
}

function surplus(board: RowBoard): string | null {
  const letter = countedLetters.find((each) => countOf(board, each) > (maxPieceCounts[each] ?? 0))
  return letter ? `${pieceNames[letter]}最多 ${maxPieceCounts[letter]} 个` : null
}

function tandem(board: RowBoard): string | null {
  return firstFault(board, (letter, x, y) => tandemPawnMessage(board, letter, x, y))
}
