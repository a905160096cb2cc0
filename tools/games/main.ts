import { nativeProgram } from '../../service/engine/engine-program'
import { UciEngine } from '../../service/engine/uci-engine'
import { readSettings } from '../../service/settings'
import { Random } from '../puzzles/random'
import { playGame } from './play-game'
import { RawGames } from './raw-games'
import { fixtures } from './schedule'
import { scoreGame } from './score-game'
import { writeBase } from './write-base'

// npm run games [workers]: plays and scores the games that are still missing, then writes the base; with 0 workers from what is there
const [workers = '3'] = process.argv.slice(2)
const scoringNodes = 3000

const raw = new RawGames('.cache/games/games.jsonl')
const done = new Set(raw.games.map(({ fixture }) => fixture))
/** From all parts of the schedule, so that a part of the games is a small base already. */
const waiting = new Random(1).shuffle(fixtures.map((_, index) => index)).filter((index) => !done.has(index))

async function work(): Promise<void> {
  const { engine: program } = readSettings(process.env)
  const engine = new UciEngine(program ? nativeProgram(program) : undefined)
  for (let fixture = waiting.shift(); fixture !== undefined; fixture = waiting.shift()) {
    const game = await playGame(fixtures[fixture]!, engine, new Random(fixture))
    raw.add({ fixture, ...game, ...(await scoreGame(game.moves, engine, scoringNodes)) })
    console.log(`${raw.games.length} of ${fixtures.length}: ${game.moves.length} plies, ${game.reason}`)
  }
  engine.close()
}

await Promise.all(Array.from({ length: Number(workers) }, work))
writeBase(raw.games)
