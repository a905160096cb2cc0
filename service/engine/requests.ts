import { isPlainObject, record, type FieldsOf } from '@/core/json'
import type { AnalysisEcho, AnalysisRequest, BestMoveParams, BestMoveRequest, RobotSettingRow } from '@/core/protocol/engine'
import { legalMoves } from '@/rules/legality'
import { normalizeIccsMove } from '@/rules/move-text'
import { isSamePosition, positionAfter, type Position } from '@/rules/position'
import { badRequest } from '../core/refusal'
import { flag, needed, oneOf, text, whole, type Asked } from '../wire/input'
import { readGameMoves } from './game-moves'
import { readPosition } from './position'

// Requests of the app, read into what an engine may be told: none of their text goes on.

const mostPlies = 2000
const setting = /^[\d.,|-]{0,40}$/

export interface BestMoveTask {
  position: Position
  ply: number
  /** The robot setting's level. */
  level: string
  params: BestMoveParams
  /** The moves left when one is to be avoided. */
  only?: string[]
  gid: string
}

export function readBestMove(body: Asked<BestMoveRequest>): BestMoveTask {
  const position = { ...readPosition(body.board), quietPlies: readClock(body.totalFenBoard) }
  return {
    position,
    ply: whole(body.movesIndex, { max: mostPlies }),
    level: readLevel(body.robot_setting),
    params: readParams(body.params),
    only: movesWithout(position, body.changeMove),
    gid: text(body.gid, 64),
  }
}

/** Checks count in the app's clock, though they bring no draw nearer: an engine mustn't take the game for drawn already. */
const latestClock = 100

/** The plies since the last capture, behind the position. */
function readClock(value: unknown): number {
  const [, clock] = / - - (\d{1,4}) \d{1,4}$/.exec(text(value, 200)) ?? []
  return Math.min(Number(clock ?? 0), latestClock)
}

function readLevel(value: unknown): string {
  const { level, caltime, kaiju, Cjk } = record<RobotSettingRow>(value)
  for (const part of [level, caltime, kaiju, Cjk]) {
    if (!setting.test(text(part, 40))) throw badRequest()
  }
  return needed(level, 3)
}

function readParams(value: unknown): BestMoveParams {
  const params = record<BestMoveParams>(value)
  const number = (name: keyof BestMoveParams) => (typeof params[name] === 'number' ? { [name]: params[name] } : {})
  const truth = (name: keyof BestMoveParams) => (typeof params[name] === 'boolean' ? { [name]: params[name] } : {})
  return { ...number('currentId'), ...number('sessionToken'), ...number('requestGeneration'), ...truth('isAiPlay'), ...truth('isClick') }
}

/** All moves but the one that a warning names; undefined when it names none, or the only one. */
export function movesWithout(position: Position, changeMove: unknown): string[] | undefined {
  const [, digits] = /^([0-8]\d[0-8]\d)(?:\|\d)?$/.exec(typeof changeMove === 'string' ? changeMove : '') ?? []
  if (!digits) return undefined
  const avoided = normalizeIccsMove(digits)
  const moves = legalMoves(position)
  const left = moves.filter((move) => move !== avoided)
  return left.length > 0 && left.length < moves.length ? left : undefined
}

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
      isStartLibrary: ([1, 2, 3, 4] as const).find((kind) => kind === whole(body.isStartLibrary, { or: 1 })) ?? 1,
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
