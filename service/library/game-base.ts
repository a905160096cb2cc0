import { statSync } from 'node:fs'
import { pause } from '@/core/late'
import { originLibrary } from '@/core/protocol/records'
import { startFen } from '@/rules/position'
import type { Accounts } from '../accounts/accounts'
import type { Core } from '../core/core'
import type { Ratings } from '../ratings/ratings'
import type { Records } from '../records/records'
import type { Bots } from '../rooms/bots'
import { libraryPlayer, placesOf, pools, userPlayer, type GameTrees, type Place, type TreeGame } from '../trees/game-trees'
import { openingOf } from '../trees/openings'
import { keyLimit } from '../trees/position-key'
import { baseFile, readBase, readLines, readRow, streamLines, type BaseEvent, type BaseGame } from './base-files'
import { clearing } from './schema'

interface Parts {
  accounts: Accounts
  bots: Bots
  ratings: Ratings
  records: Records
  trees: GameTrees
}

/** A player of the library, or a level of the computer. */
interface Face {
  id: number
  name: string
  level: string
}
type Faces = Readonly<Record<BaseGame['pool'], ReadonlyMap<number, Face>>>

/** How far the base has come. */
interface Growth {
  /** The record of its first game; the others follow in their order. */
  first: number
  /** So many records stand there. */
  kept: number
  /** So many parts of the trees. */
  planted: number
}

/** What is taken in at once; then the others have their turn. */
const handful = 40
const treeParts = 256
const turn = 5
/** There may be room again. */
const looksAgain = 60_000

/** The games that the service comes with. */
export class GameBase {
  /** What isn't found may still come. */
  isGrowing = false
  private readonly core: Core
  private readonly parts: Parts
  /** Of their file: no two versions have the same. */
  private readonly size = statSync(baseFile('games')).size

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  /** Whoever reads the tables of the library comes here first. While it grows he finds what is there already. */
  open(): void {
    // A request that is refused in the end takes it all back: only the tables know.
    if (!this.isGrowing && !this.isComplete()) this.core.store.transaction(() => [...this.steps(readLines('games'))])
  }

  /** Takes the games in while the service is at work, and goes on where it was stopped. */
  async grow(): Promise<void> {
    if (this.isComplete()) return
    this.isGrowing = true
    try {
      const lines = await streamLines('games')
      // Once the service has closed, a pause never ends.
      await pause(this.core.clock, turn)
      for (const _step of this.steps(lines)) {
        await pause(this.core.clock, turn)
        while (this.core.disk.isLow) await pause(this.core.clock, looksAgain)
      }
    } finally {
      this.isGrowing = false
    }
  }

  private isComplete(): boolean {
    return this.growth()?.planted === treeParts
  }

  /** Nothing while the database has no games, or those of another version. */
  private growth(): Growth | undefined {
    const row = this.core.store.row('select first, kept, planted from library_base where size = ?', this.size)
    return row && { first: Number(row.first), kept: Number(row.kept), planted: Number(row.planted) }
  }

  /** Each takes a moment. The trees come last and part by part: what lies close together in them is written at once. */
  private *steps(all: readonly string[]): Generator<void> {
    const { store, settings } = this.core
    const { trees } = this.parts
    const apart = Math.ceil(all.length / settings.libraryGames)
    const lines = all.filter((_, index) => index % apart === 0)
    const { first, kept, planted } = this.growth() ?? store.transaction(() => this.begin(lines.length))
    const faces = this.faces()
    const events = new Map(readBase('events').map((event) => [event.id, event]))
    yield
    const places = Array.from({ length: treeParts }, (): Place[] => [])
    for (let from = 0; from < lines.length; from += handful) {
      const games = lines.slice(from, from + handful).map((line) => readRow<'games'>(line))
      const forTrees = games.map((game, index) => treeGame(first + from + index, game, faces))
      for (const place of forTrees.flatMap(placesOf)) places[Math.floor((place[0] / keyLimit) * treeParts)]?.push(place)
      if (from >= kept) {
        store.transaction(() => {
          games.forEach((game, index) => this.keep(first + from + index, game, faces, events))
          trees.addOwners(forTrees)
          store.write('update library_base set kept = ?', from + games.length)
        })
      }
      yield
    }
    for (const [part, own] of places.entries()) {
      if (part < planted) continue
      store.transaction(() => {
        trees.addPlaces(own)
        store.write('update library_base set planted = ?', part + 1)
      })
      yield
    }
  }

  /** Players and events come first: the games name them. Their records get numbers in a row, whoever else keeps one meanwhile. */
  private begin(games: number): Growth {
    const { store } = this.core
    const { bots, ratings } = this.parts
    for (const sql of clearing) store.write(sql)
    for (const { id, parent, year, name } of readBase('events')) {
      store.write('insert into library_event (id, parent, year, name) values (?, ?, ?, ?)', id, parent, year, name)
    }
    for (const { id, name, cat, level, engine } of readBase('players')) {
      store.write('insert into library_player (id, name, cat, level, games, engine) values (?, ?, ?, ?, 0, ?)', id, name, cat, level, engine)
    }
    bots.register()
    for (const { level, engine, games: played } of readBase('levels')) {
      ratings.put({ uid: bots.ofLevel(level), line: 'engine', value: engine, games: played, wins: 0, draws: 0 })
    }
    const growth = { first: this.parts.records.reserve(games), kept: 0, planted: 0 }
    store.write('insert into library_base (size, first, kept, planted) values (?, ?, 0, 0)', this.size, growth.first)
    return growth
  }

  /** By pool and number. */
  private faces(): Faces {
    const { accounts, bots } = this.parts
    const levels = readBase('levels').map(({ level }): [number, Face] => {
      const { uid, nickname } = accounts.get(bots.ofLevel(level))
      return [level, { id: uid, name: nickname, level: '' }]
    })
    const players = new Map(readBase('players').map((player): [number, Face] => [player.id, player]))
    return { masters: players, amateurs: players, computer: new Map(levels) }
  }

  private keep(chess: number, game: BaseGame, faces: Faces, events: ReadonlyMap<number, BaseEvent>): void {
    const { pool, at, result, reason, line, best, scores, similar, group = '', round = '' } = game
    const { store } = this.core
    const opening = openingOf(startFen, line)
    const isComputer = pool === 'computer'
    const [red, black] = facesOf(game, faces)
    const event = events.get(game.event ?? 0)
    this.parts.records.keep({
      id: chess, origin: originLibrary, open: 1, at, result, reason, fen: startFen, line, best, scores, similar,
      title: opening?.name ?? '', redname: red.name, blackname: black.name,
      ...(red.level && { redgrade: red.level }), ...(black.level && { blackgrade: black.level }),
      ...(isComputer && { red_uid: red.id, black_uid: black.id }), ...(event && { event: { id: event.id, name: event.name } }),
    })
    if (isComputer) return
    store.write(
      'insert into library_game (chess, pool, red, black, result, at, event, section, round, opening) values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)',
      chess, pools[pool], red.id, black.id, result, at, event?.id ?? 0, group, round, opening?.id ?? 0,
    )
    store.write('update library_player set games = games + 1 where id in (?, ?)', red.id, black.id)
  }
}

function facesOf({ pool, red, black }: BaseGame, faces: Faces): [red: Face, black: Face] {
  const [one, other] = [red, black].map((id) => faces[pool].get(id))
  if (!one || !other) throw new Error(`a game of somebody unknown: ${pool} ${red} ${black}`)
  return [one, other]
}

function treeGame(chess: number, game: BaseGame, faces: Faces): TreeGame {
  const { pool, line, result } = game
  const [red, black] = facesOf(game, faces).map(({ id }) => (pool === 'computer' ? userPlayer(id) : libraryPlayer(id)))
  return { chess, pool, fen: startFen, line, result, isScored: true, red, black }
}
