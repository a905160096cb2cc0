import { originLibrary } from '@/core/protocol/records'
import { startBoardFen } from '@/rules/fen'
import type { Accounts } from '../accounts/accounts'
import type { Core } from '../core/core'
import { levelRows } from '../engine/levels'
import type { Ratings } from '../ratings/ratings'
import type { Records } from '../records/records'
import type { Bots } from '../rooms/bots'
import { libraryPlayer, pools, userPlayer, type GameTrees, type TreeGame } from '../trees/game-trees'
import { readBase, type BaseEvent, type BaseGame } from './base-files'
import { openingOf } from '../trees/openings'
import { lossesOf, strengthOfLosses } from './strength'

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

const fen = `${startBoardFen} w`

/** The games that the service comes with. They are read when somebody first asks for one: that takes a moment, and only once. */
export class GameBase {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  /** Whoever reads the tables of the library comes here first. */
  open(): void {
    // A request that is refused in the end takes it all back: only the tables know.
    if (!this.core.store.row('select 1 from library_player limit 1')) this.core.store.transaction(() => this.fill())
  }

  private fill(): void {
    const { accounts, bots, ratings, trees } = this.parts
    const { store } = this.core
    const { players, events, games } = readBase()
    for (const { id, parent, year, name } of events) {
      store.write('insert into library_event (id, parent, year, name) values (?, ?, ?, ?)', id, parent, year, name)
    }
    const faces = new Map(players.map((player): [number, Face] => [player.id, player]))
    const eventsById = new Map(events.map((event) => [event.id, event]))
    bots.register()
    const level = (number: number): Face => ({ id: bots.ofLevel(number), name: accounts.get(bots.ofLevel(number)).nickname, level: '' })
    const faceOf = (game: BaseGame, id: number): Face => (game.pool === 'computer' ? level(id) : faces.get(id)!)
    const own = new Map<string | undefined, number[][]>()
    const kept = games.map((game) => {
      const tree = this.keep(game, faceOf(game, game.red), faceOf(game, game.black), eventsById.get(game.event ?? 0))
      for (const [player, first] of [[tree.red, 0], [tree.black, 1]] as const) own.set(player, [...(own.get(player) ?? []), lossesOf(game.scores, first)])
      return tree
    })
    trees.add(kept)
    for (const { id, name, cat, level } of players) {
      const losses = own.get(libraryPlayer(id)) ?? []
      store.write(
        'insert into library_player (id, name, cat, level, games, engine) values (?, ?, ?, ?, ?, ?)',
        id, name, cat, level, losses.length, strengthOfLosses(losses.flat()),
      )
    }
    for (const uid of levelRows.map((_, index) => bots.ofLevel(index + 1))) {
      const value = strengthOfLosses(own.get(userPlayer(uid))?.flat() ?? [])
      if (value !== null) ratings.put({ uid, line: 'engine', value, games: own.get(userPlayer(uid))?.length ?? 0, wins: 0, draws: 0 })
    }
  }

  private keep(game: BaseGame, red: Face, black: Face, event: BaseEvent | undefined): TreeGame {
    const { pool, at, result, reason, line, best, scores, similar, group = '', round = '' } = game
    const opening = openingOf(fen, line)
    const isComputer = pool === 'computer'
    const chess = this.parts.records.keep({
      origin: originLibrary, open: 1, at, result, reason, fen, line, best, scores, similar,
      title: opening?.name ?? '', redname: red.name, blackname: black.name,
      ...(red.level && { redgrade: red.level }), ...(black.level && { blackgrade: black.level }),
      ...(isComputer && { red_uid: red.id, black_uid: black.id }), ...(event && { event: { id: event.id, name: event.name } }),
    })
    if (!isComputer) {
      this.core.store.write(
        'insert into library_game (chess, pool, red, black, result, at, event, section, round, opening) values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)',
        chess, pools[pool], red.id, black.id, result, at, event?.id ?? 0, group, round, opening?.id ?? 0,
      )
    }
    const playerOf = isComputer ? userPlayer : libraryPlayer
    return { chess, pool, fen, line, result, isScored: true, red: playerOf(red.id), black: playerOf(black.id) }
  }
}
