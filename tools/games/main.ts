import { formatPosition, positionAfter, type Position } from '@/rules/position'
import { nativeProgram } from '../../service/engine/engine-program'
import type { Engine, Line } from '../../service/engine/search'
import { UciEngine } from '../../service/engine/uci-engine'
import { readSettings } from '../../service/settings'
import { readBase } from '../../service/library/base-files'
import { isBookPosition } from '../../service/trees/openings'
import { Random } from '../puzzles/random'
import { beginGames } from './beginnings'
import { readTheory } from './main-lines'
import { looks, Opinions } from './opinions'
import { playGame, type PlayedGame } from './play-game'
import { playedPositions } from './played-positions'
import { Progress } from './progress'
import { fixtures, type Fixture } from './schedule'
import { writeBase } from './write-base'

// npm run games [workers]: plays the games that are still missing, thinks about the positions that most of them went through, looks
// for blunders among the moves that were played often, and writes it all for the service; with 0 workers what is there already.
// ENGINE names a fast engine: it saves days.
const [workers = '3'] = process.argv.slice(2)
const thoughtPositions = 300
const thoughtDepth = 17
const longestThought = 35_000
/** So many games make a habit. */
const habit = 10
/** What somebody may lose who follows a habit, and by an engine's reckoning what masters know by heart. */
const [mostLost, mostOfTheory] = [50, 80]

const folder = '.cache/games'
const opinions = new Opinions(folder)
const played = new Progress<number, PlayedGame>(`${folder}/played.jsonl`)
const thought = new Progress<string, { lines: Line[] }>(`${folder}/thought.jsonl`)

const { engine: program } = readSettings(process.env)
const openEngine = (): Engine => new UciEngine(program ? nativeProgram(program) : undefined)
const engines = Array.from({ length: Number(workers) }, openEngine)

async function inParallel<Item>(what: string, todo: Item[], work: (item: Item, engine: Engine) => Promise<void>): Promise<void> {
  const all = todo.length
  await Promise.all(engines.map(async (_, index) => {
    for (let item = todo.shift(); item !== undefined; item = todo.shift()) {
      try {
        await work(item, engines[index]!)
      } catch (error) {
        // What it was at is missing then; the next run tries again.
        console.error(error)
        engines[index]!.close()
        engines[index] = openEngine()
      }
      if (todo.length % 100 === 0) console.log(`${new Date().toLocaleTimeString()} ${what}: ${todo.length} of ${all} left`)
    }
  }))
}

const missing = fixtures.flatMap((fixture, index) => (played.found.has(index) ? [] : [{ fixture, index }]))
if (engines.length > 0 && missing.length > 0) {
  const beginnings = await beginGames(fixtures.length, opinions, inParallel)
  await inParallel('play', missing, async ({ fixture, index }, engine) => {
    played.set(index, await playGame(fixture, beginnings[index]!, engine, new Random(index)))
  })
}
const positions = playedPositions(played.found.values())
const earlier = readBase('thoughts').filter(({ position }) => !thought.found.has(position))
const isKnown = (position: string): boolean => thought.found.has(position) || earlier.some((one) => one.position === position)
await inParallel('think', positions.slice(0, thoughtPositions).filter(({ position }) => !isKnown(formatPosition(position))), async ({ position }, engine) => {
  const lists = await engine.search({ position, multiPv: 1, depth: thoughtDepth, movetime: longestThought })
  thought.set(formatPosition(position), { lines: lists.flatMap(([best]) => best ?? []) })
})
const theory = readTheory()
function isBlunder(position: Position, move: string): boolean {
  // An opening with a name is one, whatever engines think of it.
  if (isBookPosition(positionAfter(position, move))) return false
  const isKnown = theory.get(formatPosition(position))?.some(([known]) => known === move)
  return opinions.loses(position, move, isKnown ? mostOfTheory : mostLost)
}

const gamesOf = (pool: Fixture['pool']): PlayedGame[] => [...played.found].flatMap(([index, game]) => (fixtures[index]?.pool === pool ? game : []))
// Each tree has its own favourites.
const trees = (['masters', 'amateurs'] as const).map((pool) => playedPositions(gamesOf(pool)).filter(({ moves }) => Math.max(...moves.values()) >= habit))
for (const look of looks.keys()) {
  for (const tree of trees) {
    await inParallel(`look ${look + 1}`, [...tree], async ({ position, moves }, engine) => {
      const habits = [...moves].filter(([, games]) => games >= habit).sort(([move, a], [other, b]) => b - a || move.localeCompare(other))
      for (const [move] of habits) {
        if (look > 0 && isBlunder(position, move)) continue
        await opinions.lookAt(position, move, look + 1, engine)
        // Later looks are for what an arrow follows.
        if (look > 0 && !isBlunder(position, move)) return
      }
    })
  }
}
const habits = opinions.lookedAt().flatMap(({ position, moves }) => {
  const blunders = moves.filter((move) => isBlunder(position, move))
  const proven = moves.filter((move) => !blunders.includes(move) && opinions.isSettled(position, move))
  return blunders.length + proven.length > 0 ? { position: formatPosition(position), proven, blunders } : []
})
for (const engine of engines) engine.close()
writeBase({ played: played.found, thought: thought.found, earlier, habits })
