import { writeFileSync } from 'node:fs'
import { toStep4List } from '../../src/rules/game-line'
import { baseFile, type BaseGame, type BasePlayer } from '../../service/library/base-files'
import { amateurs, masters } from './people'
import type { RawGame } from './raw-games'
import { events, fixtures, type Fixture } from './schedule'

/** Writes the files that the service reads. */
export function writeBase(games: ReadonlyMap<number, RawGame>): void {
  const players: BasePlayer[] = [
    ...masters.map(({ id, name, cat, level }) => ({ id, name, cat, level })),
    ...amateurs.map(({ id, name }) => ({ id, name, cat: '', level: '' })),
  ]
  write('players', players)
  write('events', events)
  for (const [name, isDemo] of [['games', undefined], ['demo', true]] as const) {
    const chosen = [...games].filter(([fixture]) => fixtures[fixture]?.isDemo === isDemo)
    write(name, chosen.flatMap(([fixture, game]) => baseGame(fixtures[fixture]!, game) ?? []).sort((a, b) => a.at - b.at))
  }
}

/** Null until it has its scores. */
function baseGame({ pair: [red, black], pool, at, event, group, round }: Fixture, { moves, best, scores, result, reason }: RawGame): BaseGame | null {
  if (!best || !scores) return null
  return {
    red: red.id, black: black.id, pool, at, event, group, round, result, reason,
    line: toStep4List(moves).join(''), best: toStep4List(best).join(''), scores,
  }
}

function write(name: Parameters<typeof baseFile>[0], rows: readonly object[]): void {
  writeFileSync(baseFile(name), rows.map((row) => `${JSON.stringify(row)}\n`).join(''))
}
