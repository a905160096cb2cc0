/*
 * Measures how much stronger each level is than the one below by letting them play whole games and
 * printing the share of points. The games of a pair run side by side on one engine pool, while the
 * moves within a game follow one another, as each search needs the position that the last move
 * left. The judge narrows the choice before a move and decides after it whether the game is over.
 */
import { sideAfter } from '@/rules/board'
import { startPosition } from '@/rules/position'
import { systemRandom } from '../core/random'
import { readSettings } from '../settings'
import { chooseMove } from './choice'
import { EnginePool } from './engine-pool'
import { GameJudge, type GameEnd } from './game-judge'
import { positionInGame } from './game-moves'
import { strengthOfLevel } from './levels'
import { UciEngine } from './uci-engine'

/**
 * An even number gives each level red equally often.
 */
const gamesPerPair = 100
/** The strongest think for seconds over every move; `LEVELS=12 npm run bench levels` plays them too. */
const usualLevels = 9
const longestGame = 400

/** Neighbouring levels play each other: what share of the points does the higher one get? */
export async function bench(print: (line: string) => void): Promise<void> {
  const { engineWorkers } = readSettings(process.env)
  const pool = new EnginePool(() => new UciEngine(), engineWorkers)

  async function play(game: number, red: number, black: number): Promise<GameEnd['result']> {
    const moves: string[] = []
    const judge = new GameJudge(startPosition)
    while (moves.length < longestGame) {
      const strength = strengthOfLevel(sideAfter(startPosition.side, moves.length) === 'red' ? red : black)
      const choice = await chooseMove({
        position: positionInGame(startPosition, moves), strength, ply: moves.length, only: judge.withoutLoss(moves), random: systemRandom,
        // Each game is an owner of its own: under a single one, a hundred games could exceed the
        // 50 searches that may wait.
        search: (search) => pool.run(search, { urgency: 'move', owner: game }),
      })
      moves.push(choice?.moves[0] ?? '')
      const { end } = judge.judge(moves)
      if (end) return end.result
    }
    // A game without an end after 400 plies counts as a draw.
    return 3
  }

  for (let level = 2; level <= Number(process.env.LEVELS || usualLevels); level++) {
    const begun = performance.now()
    const points = await Promise.all(
      Array.from({ length: gamesPerPair }, async (_, game) => {
        const isRed = game % 2 === 0
        const result = await (isRed ? play(game, level, level - 1) : play(game, level - 1, level))
        // With the higher level as black, result 2 gives false === false, a full point; result 1
        // gives 0.
        return result === 3 ? 0.5 : Number((result === 1) === isRed)
      }),
    )
    const share = points.reduce((sum, point) => sum + point, 0) / gamesPerPair
    const seconds = Math.round((performance.now() - begun) / 1000)
    print(`level ${level} against ${level - 1}: ${Math.round(100 * share)} % of the points in ${gamesPerPair} games (${seconds} s)`)
  }
  pool.close()
}
