import { record } from '@/core/json'
import type { BestMoveParams, BestMoveRequest, RobotSettingRow } from '@/core/protocol/engine'
import { legalMoves } from '@/rules/legality'
import { normalizeIccsMove } from '@/rules/move-text'
import type { Position } from '@/rules/position'
import { badRequest } from '../core/refusal'
import { mostPlies } from '../engine/game-moves'
import { readPosition } from '../engine/position'
import { needed, text, whole, type Asked } from '../wire/input'

const setting = /^[\d.,|-]{0,40}$/

export interface BestMoveTask {
  position: Position
  ply: number
  /** The robot setting's level. */
  level: string
  params: BestMoveParams
  /** The moves left when one is to be avoided. */
  only?: readonly string[]
  gid: string
}

/** Reads a request of the app into what an engine may be told: none of its text goes on. */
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
