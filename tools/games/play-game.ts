import { legalMoves } from '@/rules/legality'
import { formatPosition, startPosition, type Position } from '@/rules/position'
import { chooseMove } from '../../service/engine/choice'
import { GameJudge } from '../../service/engine/game-judge'
import { positionInGame } from '../../service/engine/game-moves'
import type { Engine, Lines, Search } from '../../service/engine/search'
import type { Random } from '../puzzles/random'
import type { Beginning } from './beginnings'
import type { Person } from './people'
import type { Fixture } from './schedule'

export interface PlayedGame {
  /** In coordinates. */
  moves: string[]
  /** 1 red won, 2 black won, 3 draw. */
  result: number
  reason: string
  /** Of the first position and that after each move, as red sees them. */
  scores: number[]
  /** What the engine would have played in place of each move. */
  best: string[]
}

/** How long somebody without haste looks at a position: less in the ending, and less still once the game is decided. */
const patience = 10_000
const decided = 300
const endingPly = 60
function nodesOf(haste: number, ply: number, score: number): number {
  return Math.round(patience * 0.8 ** haste * (Math.abs(score) > decided ? 0.3 : 1) * (ply >= endingPly ? 0.5 : 1))
}
/** Whoever is so far behind gives up, the amateurs later. */
const lost = { masters: 650, amateurs: 1300, computer: 900 }
/** Both see it as level for so many plies: an engine likes the side to move, so two looks make one. */
const level = { score: 60, plies: 10, earliest: 56 }
const longest = 260
/** So long everybody now and then takes what he liked first: else games go the same way. */
const variedPlies = 40
/** Amateurs know less by heart. */
const [fewestKnown, mostKnown] = [6, 14]

/** Goes on after the beginning, as strong as the players are. The engine looks at each position once, for the players and for the scores. */
export async function playGame({ pool, pair }: Fixture, { moves: begun, thoughts }: Beginning, engine: Engine, random: Random): Promise<PlayedGame> {
  const known = pool === 'amateurs' ? fewestKnown + random.below(mostKnown - fewestKnown + 1) : begun.length
  const moves: string[] = []
  const scores: number[] = []
  const best: string[] = []
  const judge = new GameJudge(startPosition)
  const seen = new Map<string, number>()
  let levelPlies = 0
  const hopeless = [0, 0]
  const end = (result: number, reason: string): PlayedGame => ({ moves, result, reason, scores, best })
  for (;;) {
    const position = positionInGame(startPosition, moves)
    const side = moves.length % 2
    const thought = moves.length < known ? thoughts[moves.length] : undefined
    const nodes = nodesOf(pair[side]?.haste ?? 0, moves.length, scores.at(-1) ?? 0)
    const lists = thought || legalMoves(position).length === 0 ? [] : await engine.search({ position, multiPv: 1, nodes })
    const { best: favourite = '', score = -30_000 } = thought ?? { best: lists.at(-1)?.[0]?.moves[0], score: lists.at(-1)?.[0]?.score }
    scores.push(side === 0 ? score : 0 - score)

    const times = (seen.get(formatPosition(position)) ?? 0) + 1
    seen.set(formatPosition(position), times)
    const { end: judged } = judge.judge(moves)
    if (judged) return end(judged.result, judged.reason)
    if (times === 3 || moves.length >= longest || (levelPlies >= level.plies && moves.length >= level.earliest)) return end(3, '议和')
    levelPlies = Math.abs(((scores.at(-1) ?? 0) + (scores.at(-2) ?? 0)) / 2) <= level.score ? levelPlies + 1 : 0
    hopeless[side] = score <= -lost[pool] ? (hopeless[side] ?? 0) + 1 : 0
    if ((hopeless[side] ?? 0) >= 2) return end(side === 0 ? 2 : 1, '认输')

    const move = (moves.length < known && begun[moves.length]) || await choose(pair[side], position, times > 1 ? judge.withoutLoss(moves) : undefined, moves.length, lists, engine, random)
    best.push(favourite)
    moves.push(move)
  }
}

/** In haste somebody plays what he liked some plies before the end of his thoughts. */
async function choose(
  person: Person | undefined, position: Position, only: readonly string[] | undefined, ply: number, lists: readonly Lines[], engine: Engine, random: Random,
): Promise<string> {
  const haste = (person?.haste ?? 0) + (ply < variedPlies ? 1 : 0)
  const hasty = lists[Math.max(0, lists.length - 1 - random.below(haste + 1))]?.[0]?.moves[0]
  if (hasty && (only?.includes(hasty) ?? true) && !person?.strength) return hasty
  const choice = await chooseMove({
    position, strength: person?.strength ?? { multiPv: 1, nodes: patience }, ply, only,
    random: (bytes) => Uint8Array.from({ length: bytes }, () => random.below(256)),
    // Clearing the engine's memory would take longer than the search.
    search: (search: Search) => engine.search({ ...search, fresh: false }),
  })
  const move = choice?.moves[0]
  if (!move) throw new Error(`no move in ${formatPosition(position)}`)
  return move
}
