import { sideAfter } from '@/rules/board'
import { formatPosition, startPosition } from '@/rules/position'
import { normalizeIccsMove } from '../../src/rules/move-text'
import { chooseMove } from '../../service/engine/choice'
import { GameJudge } from '../../service/engine/game-judge'
import { positionInGame } from '../../service/engine/game-moves'
import type { Engine, Search } from '../../service/engine/search'
import { mirrored, openings } from '../../service/trees/openings'
import type { Random } from '../puzzles/random'
import type { Fixture } from './schedule'

export interface PlayedGame {
  /** In coordinates. */
  moves: string[]
  /** 1 red won, 2 black won, 3 draw. */
  result: number
  reason: string
}

/** Whoever is so far behind gives up, the amateurs later. */
const lost = { masters: 650, amateurs: 1300, computer: 900 }
/** Both see it as level for so many plies. */
const level = { score: 70, plies: 10, earliest: 56 }
const longest = 260

/** Begins with the line of an opening and plays on, as strong as the players are. */
export async function playGame({ pool, pair }: Fixture, engine: Engine, random: Random): Promise<PlayedGame> {
  const moves = openingLine(random).map(normalizeIccsMove)
  const judge = new GameJudge(startPosition)
  const seen = new Map<string, number>()
  let levelPlies = 0
  const hopeless = [0, 0]
  for (;;) {
    const { end } = judge.judge(moves)
    if (end) return { ...end, moves }
    const position = positionInGame(startPosition, moves)
    const times = (seen.get(formatPosition(position)) ?? 0) + 1
    seen.set(formatPosition(position), times)
    if (times === 3 || moves.length >= longest || (levelPlies >= level.plies && moves.length >= level.earliest)) return { moves, result: 3, reason: '议和' }

    const side = moves.length % 2
    const { strength } = pair[side]!
    const choice = await chooseMove({
      position, strength, ply: moves.length, random: (bytes) => Uint8Array.from({ length: bytes }, () => random.below(256)),
      only: judge.withoutLoss(moves),
      // Clearing the engine's memory would take longer than the search.
      search: (search: Search) => engine.search({ ...search, fresh: false }),
    })
    const move = choice?.moves[0]
    if (!choice || !move) throw new Error(`no move after ${moves.join(' ')}`)
    levelPlies = Math.abs(choice.score) <= level.score ? levelPlies + 1 : 0
    hopeless[side] = choice.score <= -lost[pool] ? hopeless[side]! + 1 : 0
    if (hopeless[side]! >= 2) return { moves, result: sideAfter(startPosition.side, moves.length) === 'red' ? 2 : 1, reason: '认输' }
    moves.push(move)
  }
}

/** Now and then the whole game is the mirror image. */
function openingLine(random: Random): readonly string[] {
  const { line } = random.pick(openings)
  return random.chance(0.06) ? mirrored(line) : line
}
