import { nativeProgram } from '../../service/engine/engine-program'
import type { Engine } from '../../service/engine/search'
import { UciEngine } from '../../service/engine/uci-engine'
import { readSettings } from '../../service/settings'
import { Random } from '../puzzles/random'
import { playGame } from './play-game'
import { RawGames } from './raw-games'
import { fixtures } from './schedule'
import { scoreGame, scoringNodes } from './score-game'
import { writeBase } from './write-base'

// npm run games [workers]: plays the games that are still missing, scores them, and writes the base; with 0 workers from what is there
const [workers = '3'] = process.argv.slice(2)
const raw = new RawGames('.cache/games/games.jsonl')

/** The engine of the settings: a fast one saves hours. */
async function inParallel(what: string, todo: number[], work: (fixture: number, engine: Engine) => Promise<void>): Promise<void> {
  const { engine: program } = readSettings(process.env)
  await Promise.all(Array.from({ length: Number(workers) }, async () => {
    const engine = new UciEngine(program ? nativeProgram(program) : undefined)
    for (let fixture = todo.shift(); fixture !== undefined; fixture = todo.shift()) {
      await work(fixture, engine)
      if (todo.length % 10 === 0) console.log(`${new Date().toLocaleTimeString()} ${what}: ${todo.length} left`)
    }
    engine.close()
  }))
}

/** From all parts of the schedule, so that a part of the games is a small base already. */
const order = new Random(1).shuffle(fixtures.map((_, index) => index))

await inParallel('play', order.filter((fixture) => !raw.games.has(fixture)), async (fixture, engine) => {
  raw.set(fixture, await playGame(fixtures[fixture]!, engine, new Random(fixture)))
})
await inParallel('score', order.filter((fixture) => raw.games.get(fixture)?.nodes !== scoringNodes), async (fixture, engine) => {
  const game = raw.games.get(fixture)
  if (game) raw.set(fixture, { ...game, ...(await scoreGame(game.moves, engine)) })
})
writeBase(raw.games)
