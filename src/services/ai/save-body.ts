import type { SaveChessBody } from '@/core/protocol/records'
import { buildLinearTree } from '@/rules/tree/build-tree'
import { buildSaveChessPayload } from '@/rules/tree/save-payload'
import type { AiGameController } from './ai-game-controller'

/** A game against the computer as the service keeps it; `practice` is one from a given position. */
export function saveBodyOf(game: AiGameController, source: 'man_machine' | 'practice'): SaveChessBody {
  const { moves, gameOver } = game.getState()
  const gid = game.getRefereeGid()
  const start = game.getStart()
  const nodes = buildLinearTree(moves, start)
  return {
    ...buildSaveChessPayload({ nodes, start, source }),
    computer: game.getAiSide(),
    level: game.getLevelIndex(),
    result: gameOver?.result,
    reason: gameOver?.reason,
    ...(gid && { gid }),
  }
}
