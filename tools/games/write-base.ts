import { writeFileSync } from 'node:fs'
import { toStep4List } from '../../src/rules/game-line'
import type { Line } from '../../service/engine/search'
import { baseFile, type BaseGame, type BasePlayer, type BaseThought } from '../../service/library/base-files'
import { fairLines, fairScores } from './fair-scores'
import { amateurs, masters } from './people'
import type { PlayedGame } from './play-game'
import { events, fixtures } from './schedule'
import type { GameScores } from './score-game'

interface Found {
  /** By their places in the schedule. */
  played: ReadonlyMap<number, PlayedGame>
  scored: ReadonlyMap<number, GameScores>
  /** By position. */
  thought: ReadonlyMap<string, { lines: readonly Line[] }>
}

/** The app shows no more, and no longer ones. */
const [mostLines, longestLine] = [8, 12]

/** Writes the files that the service reads. */
export function writeBase({ played, scored, thought }: Found): void {
  const fair = fairScores(played, scored)
  const fairLine = fairLines(thought)
  const games = fixtures.flatMap((fixture, index) => {
    const [game, looks] = [played.get(index), scored.get(index)]
    return game && looks ? [{ isDemo: fixture.isDemo === true, game: baseGame(index, game, { ...looks, scores: fair(looks.scores) }) }] : []
  })
  const players: BasePlayer[] = [
    ...masters.map(({ id, name, cat, level }) => ({ id, name, cat, level })),
    ...amateurs.map(({ id, name }) => ({ id, name, cat: '', level: '' })),
  ]
  const thoughts = [...thought].map(([position, { lines }]): BaseThought => ({
    position, lines: lines.slice(-mostLines).map((line) => ({ ...fairLine(line), moves: line.moves.slice(0, longestLine) })),
  }))
  write('players', players)
  write('events', events)
  write('thoughts', thoughts)
  for (const name of ['games', 'demo'] as const) {
    write(name, games.filter(({ isDemo }) => isDemo === (name === 'demo')).map(({ game }) => game).sort((a, b) => a.at - b.at))
  }
}

function baseGame(index: number, { moves, result, reason }: PlayedGame, { best, scores }: GameScores): BaseGame {
  const { pair: [red, black], pool, at, event, group, round } = fixtures[index]!
  const agrees = moves.map((move, ply) => move === best[ply])
  return {
    red: red.id, black: black.id, pool, at, event, group, round, result, reason,
    line: toStep4List(moves).join(''), best: toStep4List(best).join(''), scores,
    similar: { red: shareOf(agrees, 0), black: shareOf(agrees, 1) },
  }
}

/** Of every other one from `first` on. */
function shareOf(agrees: readonly boolean[], first: number): number {
  const own = agrees.filter((_, ply) => ply % 2 === first)
  return Math.round((1000 * own.filter(Boolean).length) / own.length) / 1000
}

function write(name: Parameters<typeof baseFile>[0], rows: readonly object[]): void {
  writeFileSync(baseFile(name), rows.map((row) => `${JSON.stringify(row)}\n`).join(''))
}
