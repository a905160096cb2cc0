import { appendFileSync, existsSync, mkdirSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import type { PlayedGame } from './play-game'
import type { GameScores } from './score-game'

export interface RawGame extends PlayedGame, GameScores {
  /** Its place in the schedule. */
  fixture: number
}

/** The games played so far, in a file that outlives a stop. */
export class RawGames {
  readonly games: RawGame[]
  private readonly file: string

  constructor(file: string) {
    this.file = file
    mkdirSync(dirname(file), { recursive: true })
    const text = existsSync(file) ? readFileSync(file, 'utf8') : ''
    // A stop may have cut the last line short.
    if (text !== '' && !text.endsWith('\n')) appendFileSync(file, '\n')
    this.games = text.split('\n').flatMap((line) => (line.endsWith('}') ? [JSON.parse(line) as RawGame] : []))
  }

  add(game: RawGame): void {
    this.games.push(game)
    appendFileSync(this.file, `${JSON.stringify(game)}\n`)
  }
}
