import { errnoNotBuilt } from '@/core/protocol/errno'
import { badRequest, refuse } from '../core/refusal'
import { readGameMoves } from '../engine/game-moves'
import { levelRows } from '../engine/levels'
import { positionText, readPosition } from '../engine/position'
import type { Operations, Service } from '../service'
import { oneOf, page, text, uid as readUid, whole } from '../wire/input'
import { socketOps } from '../wire/registry'

const longestMoves = 40_000

/** The digits of " <4 digits> <id> <parent> <depth>" for each ply; a game against the computer has no variations. */
function stepsOf(moves: string): string[] {
  const words = moves.split(/\s+/).filter(Boolean)
  const steps = words.filter((_word, index) => index % 4 === 0)
  const isLine = steps.every((_step, ply) => words[4 * ply + 1] === String(ply + 1) && words[4 * ply + 2] === String(ply))
  if (steps.length === 0 || !isLine) throw badRequest()
  return steps
}

export function recordOperations({ playedGames, records, referee }: Service): Operations {
  return {
    socket: socketOps({
      'ws.wsHandler.getSelfChesses': {
        who: 'user',
        run({ uid }, body) {
          // The lists of one's own publications.
          if (!body.infoUid || body.op || body.type) throw refuse('该功能暂未开放', errnoNotBuilt)
          return playedGames.page(readUid(body.infoUid), uid, page(body, 20), text(body.title, 80))
        },
      },
      'ws.wsHandler.saveChess': {
        who: 'user',
        mostAnHour: 1000,
        run({ uid }, body) {
          if (body.source !== 'man_machine' || text(body.chessid, 20)) throw refuse('该功能暂未开放', errnoNotBuilt)
          const fen = positionText(readPosition(body.fen))
          const moves = readGameMoves(fen, stepsOf(text(body.moves, longestMoves)))
          if (!moves) throw badRequest('棋谱中有不合法的着法')
          const game = { fen, moves, result: whole(body.result, { min: 1, max: 3 }), reason: text(body.reason, 50) }
          const computer = oneOf(body.computer, ['red', 'black'])
          const levelName = levelRows[whole(body.level, { or: 0 })]?.name ?? ''
          const chessid = referee.settle(uid, text(body.gid, 64), game, () => records.addComputerGame({ uid, computer, levelName, ...game }))
          return { chessid }
        },
      },
    }),
  }
}
