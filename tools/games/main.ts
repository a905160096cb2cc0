import { formatPosition } from '@/rules/position'
import { nativeProgram } from '../../service/engine/engine-program'
import type { Engine, Line } from '../../service/engine/search'
import { UciEngine } from '../../service/engine/uci-engine'
import { readSettings } from '../../service/settings'
import { readBase } from '../../service/library/base-files'
import { mostLost } from '../../service/library/move-losses'
import { Random } from '../puzzles/random'
import { beginGames } from './beginnings'
import { Opinions, surerLooks } from './opinions'
import { playGame, type PlayedGame } from './play-game'
import { playedPositions } from './played-positions'
import { Progress } from './progress'
import { fixtures } from './schedule'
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

if (Number(workers) > 0) {
  const beginnings = await beginGames(fixtures.length, opinions, inParallel)
  const missing = fixtures.flatMap((fixture, index) => (played.found.has(index) ? [] : [{ fixture, index }]))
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
const habits = positions.flatMap(({ position, moves }) => [...moves].flatMap(([move, games]) => (games >= habit ? [{ position, move }] : [])))
await inParallel('check', habits.filter(({ position, move }) => opinions.knownLoss(position, move) === undefined), async ({ position, move }, engine) => {
  await opinions.lossOf(position, move, engine)
})
// One look at everything after the other: two in a row at the same position would agree.
for (const [index, { name }] of surerLooks.entries()) {
  await inParallel(`make sure, ${name}`, positions.filter(({ moves }) => Math.max(...moves.values()) >= habit), async ({ position, moves }, engine) => {
    for (const [move, games] of [...moves].sort(([, a], [, b]) => b - a)) {
      const follows = () => games >= habit && (opinions.knownLoss(position, move) ?? 0) <= mostLost
      if (!follows()) continue
      await opinions.makeSure(position, move, engine, index + 1)
      if (follows()) return
    }
  })
}
for (const engine of engines) engine.close()
writeBase({ played: played.found, thought: thought.found, earlier, losses: opinions.losses() })
