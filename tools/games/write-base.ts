import { writeFileSync } from 'node:fs'
import { toStep4List } from '../../src/rules/game-line'
import { baseFile, type BaseGame, type BasePlayer } from '../../service/library/base-files'
import { amateurs, masters } from './people'
import type { RawGame } from './raw-games'
import { events, fixtures } from './schedule'

/** Writes the files that the service reads. */
export function writeBase(games: readonly RawGame[]): void {
  const players: BasePlayer[] = [
    ...masters.map(({ id, name, cat, level }) => ({ id, name, cat, level })),
    ...amateurs.map(({ id, name }) => ({ id, name, cat: '', level: '' })),
  ]
  write('players', players)
  write('events', events)
  write('games', games.map(baseGame).sort((a, b) => a.at - b.at))
}

function baseGame({ fixture, moves, best, scores, result, reason }: RawGame): BaseGame {
  const { pair: [red, black], ...facts } = fixtures[fixture]!
  return { red: red.id, black: black.id, ...facts, result, reason, line: toStep4List(moves).join(''), best: toStep4List(best).join(''), scores }
}

function write(name: Parameters<typeof baseFile>[0], rows: readonly object[]): void {
  writeFileSync(baseFile(name), rows.map((row) => `${JSON.stringify(row)}\n`).join(''))
}
