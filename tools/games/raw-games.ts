import { appendFileSync, existsSync, mkdirSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import type { PlayedGame } from './play-game'
import type { GameScores } from './score-game'

export type RawGame = PlayedGame & Partial<GameScores>

/** The games played so far by their places in the schedule, in a file that outlives a stop. */
export class RawGames {
  readonly games = new Map<number, RawGame>()
  private readonly file: string

  constructor(file: string) {
    this.file = file
    mkdirSync(dirname(file), { recursive: true })
    const text = existsSync(file) ? readFileSync(file, 'utf8') : ''
    // A stop may have cut the last line short.
    if (text !== '' && !text.endsWith('\n')) appendFileSync(file, '\n')
    for (const line of text.split('\n')) {
      if (!line.endsWith('}')) continue
      const { fixture, ...game } = JSON.parse(line) as RawGame & { fixture: number }
      this.games.set(fixture, game)
    }
  }

  /** A game that comes again takes the place of the first. */
  set(fixture: number, game: RawGame): void {
    this.games.set(fixture, game)
    appendFileSync(this.file, `${JSON.stringify({ fixture, ...game })}\n`)
  }
}
