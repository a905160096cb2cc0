import { isPlainObject, memberOf, type FieldsOf } from '@/core/json'
import { libraryKinds, type AnalysisEcho, type AnalysisRequest } from '@/core/protocol/engine'
import { legalMoves } from '@/rules/legality'
import { normalizeIccsMove } from '@/rules/move-text'
import { isSamePosition, positionAfter, type Position } from '@/rules/position'
import { badRequest } from '../core/refusal'
import { mostPlies, readGameMoves } from '../engine/game-moves'
import { readPosition } from '../engine/position'
import { flag, needed, oneOf, text, whole, type Asked } from '../wire/input'

export interface AnalysisTask {
  position: Position
  /** The game that led to the position, for a move to play; undefined when it leads elsewhere. */
  game?: { start: Position; moves: readonly string[] }
  ply: number
  blackBegan: boolean
  echo: AnalysisEcho
  /** The asking instance. */
  instance: string
  wantsLibrary: boolean
  /** Worth going on when the first answer is out: the position stays on the screen. */
  wantsDepth: boolean
  only?: string[]
  /** The record that is reviewed, 0 for none. */
  chessid: number
  /** Index of the level that plays, null for the steady one. */
  level: number | null
  /** Milliseconds for a move of the engine that plays a side; 0 without a limit. */
  movetime: number
}

/** Reads a request of the app into what an engine may be told: none of its text goes on. */
export function readAnalysis(body: Asked<AnalysisRequest>): AnalysisTask {
  const [reqId, instance] = /^([\w-]{1,60})\.\d{1,12}$/.exec(needed(body.reqId, 80)) ?? []
  if (!reqId || !instance) throw badRequest()
  const position = readPosition(body.fen)
  const type = oneOf(body.type, ['all', 'analyse'])
  return {
    position,
    game: body.isAiPlay === true ? readGame(position, body) : undefined,
    ply: whole(body.movesIndex, { max: mostPlies }),
    blackBegan: flag(body.offSign) === 1,
    echo: {
      reqId,
      currentId: whole(body.currentId, { min: -1e9 }),
      isDepth: oneOf(body.isDepth, ['17', '-1']),
      engineIndex: whole(body.engineIndex, { or: 1 }) === 2 ? 2 : 1,
      isStartLibrary: memberOf(Object.values(libraryKinds), whole(body.isStartLibrary, { or: 0 })) ?? libraryKinds.masters,
      isAiPlay: body.isAiPlay === true,
    },
    instance,
    wantsLibrary: type === 'all',
    wantsDepth: type === 'all' && text(body.caltime, 10) !== '0',
    only: readSearchMoves(position, body.searchMoves),
    chessid: whole(body.chessid, { or: 0 }),
    level: isPlainObject(body.manMachine) ? levelIndex(body.manMachine) : null,
    movetime: whole(body.movetime, { max: 30, or: 5 }) * 1000,
  }
}

function readGame(position: Position, { rootFen, moves }: Asked<AnalysisRequest>): AnalysisTask['game'] {
  const start = readPosition(rootFen)
  const read = readGameMoves(start, moves)
  return read && isSamePosition(read.reduce(positionAfter, start), position) ? { start, moves: read } : undefined
}

function levelIndex({ value }: FieldsOf<AnalysisRequest['manMachine']>): number {
  return whole(value, { max: 100 })
}

function readSearchMoves(position: Position, value: unknown): string[] | undefined {
  if (!Array.isArray(value)) return undefined
  const wanted = new Set(value.map((move) => (typeof move === 'string' ? normalizeIccsMove(move) : '')))
  const moves = legalMoves(position).filter((move) => wanted.has(move))
  return moves.length > 0 ? moves : undefined
}
