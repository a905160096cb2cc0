import { localFailureErrno } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api/api-client'
import { otherSide } from '@/rules/board'
import { parseFenBoard, sideOfPosition } from '@/rules/fen'
import { isSideInCheck } from '@/rules/legality'
import { normalizeFenText } from '@/rules/position-text'
import { startPositionFault } from '@/rules/start-position'

/** `error` is for the user; "" when there is nothing to tell him but that it failed. */
export type PositionCheck = { ok: true; fen: string } | { ok: false; error: string }

/** Whether a game can start from what the user has set up. */
export function validateEditFen(text: unknown): PositionCheck {
  const fen = normalizeFenText(text) ?? ''
  const fault = startPositionFault(parseFenBoard(fen))
  return fault ? refused(fault) : { ok: true, fen }
}

/** The side that has just moved can't have left its general to be taken. */
export function checkOpeningNotInCheck(fen: string): PositionCheck {
  const waiting = otherSide(sideOfPosition(fen))
  return isSideInCheck(parseFenBoard(fen), waiting) ? refused('开局不能将') : { ok: true, fen }
}

/** Both of these. */
export function checkOpening(text: unknown): PositionCheck {
  const edited = validateEditFen(text)
  return edited.ok ? checkOpeningNotInCheck(edited.fen) : edited
}

/** Also asks the server whether its table of endings holds the position. */
export async function validateEndgameDbFen(api: Pick<ApiClient, 'callApiAsUser'>, text: unknown): Promise<PositionCheck> {
  const opening = checkOpening(text)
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
