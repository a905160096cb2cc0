/*
 * Joins the schedule with what was played and thought, and writes each kind of row to a compressed
 * file of its own. Games are found by their index in `fixtures`, filtered, and given fair scores
 * first; players, levels and events are then worked out from the games that remain. `baseGame`
 * shapes a single game, `lossesByPlayer` gathers what the strengths rest on, and `write` replaces
 * a whole file.
 */
import { writeFileSync } from 'node:fs'
import { brotliCompressSync, constants } from 'node:zlib'
import { toStep4List } from '../../src/rules/game-line'
import type { Line } from '../../service/engine/search'
import { baseFile, type BaseFile, type BaseGame, type BaseHabits, type BaseThought } from '../../service/library/base-files'
import { fairLines, fairScores } from './fair-scores'
import { amateurs, masters } from './people'
import type { PlayedGame } from './play-game'
import { events, fixtures } from './schedule'
import { lossesOf, strengthOfLosses } from './strength'

interface Found {
  /** By their places in the schedule. */
  played: ReadonlyMap<number, PlayedGame>
  /** By position. */
  thought: ReadonlyMap<string, { lines: readonly Line[] }>
  /** What the base knew before. */
  earlier: readonly BaseThought[]
  /**
   * Written as they come.
   */
  habits: readonly BaseHabits[]
}

/** The app shows no more, and no longer ones. */
const [mostLines, longestLine] = [8, 12]

/** Writes the files that the service reads. A game that came twice counts once. */
export function writeBase({ played, thought, earlier, habits }: Found): void {
  // Built from all played games, also those that are dropped below as repeats.
  const fair = fairScores(played.values())
  const fairLine = fairLines(thought)
  const seen = new Set<string>()
  const games = fixtures.flatMap(({ isDemo = false }, index) => {
    const game = played.get(index)
    const moves = game?.moves.join('')
    // Drops what is not played yet, has no moves, or repeats the moves of an earlier fixture. Demo
    // fixtures stand first, so a game found in both stays in the demo.
    if (!game || !moves || seen.has(moves)) return []
    seen.add(moves)
    return [{ isDemo, game: baseGame(index, { ...game, scores: fair(game.scores) }) }]
  })
  const held = new Set(games.map(({ game }) => game.event))
  // Bots and people are kept apart, since the ids of bots are written as levels.
  const ofPeople = lossesByPlayer(games.flatMap(({ game }) => (game.pool === 'computer' ? [] : [game])))
  const ofLevels = lossesByPlayer(games.flatMap(({ game }) => (game.pool === 'computer' ? [game] : [])))
  // Keeps the last eight lines, and the first twelve moves of each.
  const thoughts = [...thought].map(([position, { lines }]): BaseThought => ({
    position, lines: lines.slice(-mostLines).map((line) => ({ ...fairLine(line), moves: line.moves.slice(0, longestLine) })),
  }))
  // Somebody without counted moves gets null for `engine`.
  write('players', [...masters, ...amateurs].map(({ id, name, cat, level }) => ({ id, name, cat, level, engine: strengthOfLosses(ofPeople.get(id)?.flat() ?? []) })))
  // `own` holds one list for each game, even an empty one, so its length is the number of games.
  // Flattened, every move weighs the same, however long its game was.
  write('levels', [...ofLevels].map(([level, own]) => ({ level, games: own.length, engine: strengthOfLosses(own.flat()) })))
  // Folders stay in any case, events only with a game that was kept.
  write('events', events.filter(({ id, year }) => year === 0 || held.has(id)))
  write('thoughts', [...earlier, ...thoughts])
  write('habits', habits)
  for (const name of ['games', 'demo'] as const) {
    // Games that start at the same time stay in the order of the schedule, as sorting is stable.
    write(name, games.filter(({ isDemo }) => isDemo === (name === 'demo')).map(({ game }) => game).sort((a, b) => a.at - b.at))
  }
}

/** By player, what he lost with each move of each game. */
function lossesByPlayer(games: readonly BaseGame[]): Map<number, number[][]> {
  const found = new Map<number, number[][]>()
  for (const { red, black, scores } of games) {
    // The number is the ply of the side's first move, as `lossesOf` expects it.
    for (const [player, first] of [[red, 0], [black, 1]] as const) {
      const own = found.get(player) ?? []
      own.push(lossesOf(scores, first))
      found.set(player, own)
    }
  }
  return found
}

function baseGame(index: number, { moves, result, reason, best, scores }: PlayedGame): BaseGame {
  const { pair: [red, black], pool, at, event, group, round } = fixtures[index]!
  // A move without a counterpart in `best` counts as not agreeing.
  const agrees = moves.map((move, ply) => move === best[ply])
  // Games outside an event have `event`, `group` and `round` undefined, and `JSON.stringify`
  // leaves those out.
  return {
    red: red.id, black: black.id, pool, at, event, group, round, result, reason,
    line: toStep4List(moves).join(''), best: toStep4List(best).join(''), scores,
    similar: { red: shareOf(agrees, 0), black: shareOf(agrees, 1) },
  }
}

/** Of every other one from `first` on. */
function shareOf(agrees: readonly boolean[], first: number): number {
  const own = agrees.filter((_, ply) => ply % 2 === first)
  // Rounded to three places: 2 of 3 moves give 0.667. A side without a move gives NaN, which JSON
  // writes as null.
  return Math.round((1000 * own.filter(Boolean).length) / own.length) / 1000
}

function write(name: BaseFile, rows: readonly object[]): void {
  const text = Buffer.from(rows.map((row) => `${JSON.stringify(row)}\n`).join(''))
  // The size hint and the widest standard window help brotli to find repeats that lie far apart.
  writeFileSync(baseFile(name), brotliCompressSync(text, { params: { [constants.BROTLI_PARAM_SIZE_HINT]: text.length, [constants.BROTLI_PARAM_LGWIN]: constants.BROTLI_MAX_WINDOW_BITS } }))
}
