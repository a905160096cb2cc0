import { fraction, type Random } from '../core/random'
import { glance } from './glance'
import type { Strength } from './levels'
import type { SearchedPosition } from './position'
import type { Line, Lines, Search } from './search'

export interface ChoiceOptions {
  position: SearchedPosition
  strength: Strength
  /** Plies played before. */
  ply: number
  /** Only these moves may be chosen, in coordinates. */
  only?: readonly string[]
  random: Random
  search(search: Search): Promise<Lines[] | null>
}

/** What a strong level gives away for variety adds up from move to move. */
const openingPlies = 10
const opening = { multiPv: 4, freedom: 8, greatestLoss: 15 }
const carelessFreedom = 260
/** Whoever is so far ahead doesn't care by how much. */
const enough = 2000
/** What a mate is worth beyond that, divided by its plies. */
const mate = 1000

/** The move that a level plays; null when the search was ended from outside. */
export async function chooseMove({ position, strength, ply, only, random, search }: ChoiceOptions): Promise<Line | null> {
  const { multiPv, depth, nodes, movetime, freedom, oversights = 0, varies } = strength
  const isOpening = varies === true && ply < openingPlies
  const lists = await search({ position, multiPv: isOpening ? opening.multiPv : multiPv, depth, nodes, movetime, only, fresh: true })
  if (!lists) return null
  const lines = lists.at(-1) ?? []
  const [best] = lines
  if (!best) throw new Error('the engine found no move')
  if (isOpening) return draw(lines.filter((line) => worth(best) - worth(line) <= opening.greatestLoss), worth, opening.freedom, random)
  if (freedom === undefined) return best
  if (fraction(random) < oversights) return draw(lines, ({ moves: [move = ''] }) => glance(position, move), carelessFreedom, random)
  return draw(lines, worth, freedom, random)
}

function worth({ score }: Line): number {
  const plies = 30_000 - score
  return plies < 1000 ? enough + mate / plies : Math.min(score, enough)
}

function draw(lines: Lines, rate: (line: Line) => number, freedom: number, random: Random): Line {
  const values = lines.map(rate)
  const most = Math.max(...values)
  const weights = values.map((value) => Math.exp((value - most) / freedom))
  let left = fraction(random) * weights.reduce((sum, weight) => sum + weight, 0)
  const index = weights.findIndex((weight) => (left -= weight) < 0)
  return lines[index < 0 ? 0 : index]!
}
