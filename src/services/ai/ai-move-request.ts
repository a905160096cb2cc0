import type { BestMoveRequest } from '@/core/protocol/engine'
import { toRobotSetting } from '@/rules/ai-level'
import { pliesSinceCapture, toStep4List } from '@/rules/game-line'
import { formatPosition, type Position } from '@/rules/position'
import type { AiGameConfig } from './ai-game'
import type { PlayedLine } from './played-line'

/** The game at the moment when the engine was asked for a move. */
export interface AiMoveRequest {
  generation: number
  session: number
  /** The ply that the engine is to play. */
  reqIndex: number
  position: Position
  start: Position
  moves: readonly string[]
  scores: readonly (number | null)[]
  /** The judge's hint: a move that the engine had better not repeat; "" for none. */
  changeMove: string
  config: Readonly<AiGameConfig>
  createdAt: number
  /** It didn't get out: the watchdog sends it again. */
  sendFailed: boolean
  acked: boolean
  /** Its move is here. */
  answered: boolean
}

type Asked = Pick<AiMoveRequest, 'generation' | 'session' | 'changeMove' | 'config' | 'createdAt'>

export function aiMoveRequest(line: PlayedLine, asked: Asked): AiMoveRequest {
  return {
    ...asked,
    reqIndex: line.moves.length,
    position: line.position,
    start: line.start,
    moves: [...line.moves],
    scores: [...line.scores],
    sendFailed: false,
    acked: false,
    answered: false,
  }
}

/** `changeMove` is what became of the hint. */
export function buildBestMoveRequest(request: AiMoveRequest, changeMove: string): BestMoveRequest {
  const { reqIndex, position, start, moves, config, session, generation } = request
  const board = formatPosition(position)
  return {
    type: 'analyse',
    movesIndex: reqIndex,
    ...(changeMove && { changeMove }),
    board,
    robot_setting: toRobotSetting(config.levelRow),
    params: { isAiPlay: true, currentId: reqIndex, sessionToken: session, requestGeneration: generation },
    isCheck: 0,
    treeType: 'all_s',
    totalFenBoard: `${board} - - ${pliesSinceCapture(start, moves)} ${Math.ceil(reqIndex / 2)}`,
    moves: toStep4List(moves.slice(0, 20)),
  }
}
