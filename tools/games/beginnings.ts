import { formatPosition, positionAfter, startPosition, type Position } from '@/rules/position'
import type { Engine } from '../../service/engine/search'
import { Random } from '../puzzles/random'
import { readTheory, type Weighted } from './main-lines'
import type { Opinions } from './opinions'

/** The moves with which a game begins, and what was thought of the position before each, if anything. */
export interface Beginning {
  moves: string[]
  thoughts: ({ best: string; score: number } | null)[]
}

interface BegunGame extends Beginning {
  random: Random
}

/** Games that stand in the same position. */
interface Place {
  position: Position
  games: BegunGame[]
}

type InParallel = <Item>(what: string, todo: Item[], work: (item: Item, engine: Engine) => Promise<void>) => Promise<void>

/** Later no game follows the others any more. */
const lastPly = 40
/** Fewer in one place go on by themselves, once the theory ends; while it lasts, only many need to know better. */
const [crowd, knowingCrowd] = [25, 150]
/** Who knows the theory leaves it now and then, hardly ever with the first moves. */
const strays = (ply: number): number => (ply < 2 ? 0.005 : 0.02)
/** What a move may lose, and how freely they choose among those. */
const greatestLoss = (ply: number): number => Math.max(10, 35 - ply)
/** By a longer look, as far as there was one. */
const blunder = 80
const freedom = (ply: number): number => (ply < 8 ? 10 : ply < 16 ? 7 : ply < 24 ? 5 : 3)

/** Begins so many games as masters do: along the main lines, and where those end by an opinion that all share. */
export async function beginGames(count: number, opinions: Opinions, inParallel: InParallel): Promise<Beginning[]> {
  const theory = readTheory()
  const games = Array.from({ length: count }, (_, seed): BegunGame => ({ random: new Random(seed), moves: [], thoughts: [] }))
  let places: Place[] = [{ position: startPosition, games }]
  for (let ply = 0; ply < lastPly && places.length > 0; ply++) {
    const next = new Map<string, Place>()
    await inParallel(`begin, ply ${ply}`, [...places], async (place, engine) => {
      const moves = await chooseMoves(place, ply, theory.get(formatPosition(place.position)) ?? [], opinions, engine)
      moves.forEach((move, index) => {
        if (move !== undefined) place.games[index]?.moves.push(move)
      })
    })
    for (const { position, games: here } of places) {
      for (const game of here) {
        const move = game.moves[ply]
        if (move === undefined) continue
        const after = positionAfter(position, move)
        const place = next.get(formatPosition(after)) ?? { position: after, games: [] }
        place.games.push(game)
        next.set(formatPosition(after), place)
      }
    }
    places = [...next.values()]
  }
  return games.map(({ moves, thoughts }) => ({ moves, thoughts }))
}

/** A move for each game; none for those that go on by themselves. */
async function chooseMoves({ position, games }: Place, ply: number, known: readonly Weighted[], opinions: Opinions, engine: Engine): Promise<(string | undefined)[]> {
  const opinion = games.length >= (known.length > 0 ? knowingCrowd : crowd) ? await opinions.of(position, engine) : []
  const [best, top] = opinion[0] ?? ['', 0]
  const sound = opinion.filter(([move, score]) => top - score <= greatestLoss(ply) && !opinions.loses(position, move, blunder))
  const own = sound.map(([move, score]): Weighted => [move, Math.exp((score - top) / freedom(ply))])
  return games.map(({ thoughts, random }) => {
    thoughts.push(best ? { best, score: top } : null)
    const follows = known.length > 0 && (own.length === 0 || !random.chance(strays(ply)))
    return draw(follows ? known : own, random)
  })
}

function draw(moves: readonly Weighted[], random: Random): string | undefined {
  let left = (random.below(1_000_000) / 1_000_000) * moves.reduce((sum, [, weight]) => sum + weight, 0)
  return (moves.find(([, weight]) => (left -= weight) < 0) ?? moves[0])?.[0]
}
