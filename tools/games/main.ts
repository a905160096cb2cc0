import { formatPosition } from '@/rules/position'
import { nativeProgram } from '../../service/engine/engine-program'
import type { Engine, Line } from '../../service/engine/search'
import { UciEngine } from '../../service/engine/uci-engine'
import { readSettings } from '../../service/settings'
import { Random } from '../puzzles/random'
import { commonestPositions } from './commonest-positions'
import { playGame, type PlayedGame } from './play-game'
import { Progress } from './progress'
import { fixtures } from './schedule'
import { scoreGame, type GameScores } from './score-game'
import { writeBase } from './write-base'

// npm run games [workers]: plays the games that are still missing, scores them, thinks about the positions that most of them went
// through, and writes it all for the service; with 0 workers what is there already. ENGINE names a fast engine: it saves hours.
const [workers = '3'] = process.argv.slice(2)
const thoughtPositions = 300
const thoughtDepth = 17
const longestThought = 35_000

const played = new Progress<number, PlayedGame>('.cache/games/played.jsonl')
const scored = new Progress<number, GameScores>('.cache/games/scored.jsonl')
const thought = new Progress<string, { lines: Line[] }>('.cache/games/thought.jsonl')

async function inParallel<Item>(what: string, todo: Item[], work: (item: Item, engine: Engine) => Promise<void>): Promise<void> {
  const { engine: program } = readSettings(process.env)
  await Promise.all(Array.from({ length: Math.min(Number(workers), todo.length) }, async () => {
    const engine = new UciEngine(program ? nativeProgram(program) : undefined)
    for (let item = todo.shift(); item !== undefined; item = todo.shift()) {
      await work(item, engine)
      if (todo.length % 10 === 0) console.log(`${new Date().toLocaleTimeString()} ${what}: ${todo.length} left`)
    }
    engine.close()
  }))
}

/** From all parts of the schedule, so that a part of the games is a small base already. */
const order = new Random(1).shuffle(fixtures.map((_, index) => index))

await inParallel('play', order.filter((fixture) => !played.found.has(fixture)), async (fixture, engine) => {
  played.set(fixture, await playGame(fixtures[fixture]!, engine, new Random(fixture)))
})
await inParallel('score', order.filter((fixture) => played.found.has(fixture) && !scored.found.has(fixture)), async (fixture, engine) => {
  scored.set(fixture, await scoreGame(played.found.get(fixture)!.moves, engine))
})
const commonest = commonestPositions(played.found.values(), thoughtPositions)
await inParallel('think', commonest.filter((position) => !thought.found.has(formatPosition(position))), async (position, engine) => {
  const lists = await engine.search({ position, multiPv: 1, depth: thoughtDepth, movetime: longestThought })
  thought.set(formatPosition(position), { lines: lists.flatMap(([best]) => best ?? []) })
})
writeBase({ played: played.found, scored: scored.found, thought: thought.found })
