import type { BySide } from '@/core/protocol/room'
import { startBoardFen } from '@/rules/fen'
import type { Accounts } from '../accounts/accounts'
import type { Core } from '../core/core'
import { originLibrary } from '../records/chess-record'
import type { Records } from '../records/records'
import type { Bots } from '../rooms/bots'
import { engineStrength } from '../ratings/engine-strength'
import { libraryPlayer, pools, userPlayer, type GameTrees, type TreeGame } from '../trees/game-trees'
import { readBase, type BaseGame } from './base-files'
import { openingOf } from './openings'

interface Parts {
  accounts: Accounts
  bots: Bots
  records: Records
  trees: GameTrees
}

interface Face {
  name: string
  level: string
}

const fen = `${startBoardFen} w`

/** The games that the service comes with. They are read when somebody first asks for one: that takes a moment, and only once. */
export class GameBase {
  private readonly core: Core
  private readonly parts: Parts
  private isOpen = false

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  /** Whoever reads the tables of the library comes here first. */
  open(): void {
    if (this.isOpen) return
    this.core.store.transaction(() => {
      if (!this.core.store.row('select 1 from library_player limit 1')) this.fill()
    })
    this.isOpen = true
  }

  private fill(): void {
    const { bots, accounts, trees } = this.parts
    const { players, events, games } = readBase()
    bots.register()
    const faces = new Map(players.map(({ id, name, level }): [number, Face] => [id, { name, level }]))
    const eventNames = new Map(events.map(({ id, name }) => [id, name]))
    const shares = new Map<string, number[]>()
    const note = (player: string, share: number) => shares.set(player, [...(shares.get(player) ?? []), share])

    const kept = games.map((game): TreeGame => {
      const isComputer = game.pool === 'computer'
      const [red, black] = isComputer ? [bots.ofLevel(game.red), bots.ofLevel(game.black)] : [game.red, game.black]
      const faceOf = (id: number): Face => (isComputer ? { name: accounts.get(id).nickname, level: '' } : faces.get(id)!)
      const similar = similarities(game)
      const chess = this.keep(game, [red, black], [faceOf(red), faceOf(black)], eventNames.get(game.event ?? 0), similar)
      const [redPlayer, blackPlayer] = [red, black].map(isComputer ? userPlayer : libraryPlayer) as [string, string]
      note(redPlayer, similar.red)
      note(blackPlayer, similar.black)
      return { chess, pool: game.pool, fen, line: game.line, result: game.result, red: redPlayer, black: blackPlayer }
    })
    trees.add(kept)

    const { store } = this.core
    for (const { id, parent, name, year } of events) {
      store.write('insert into library_event (id, parent, year, name) values (?, ?, ?, ?)', id, parent, year, name)
    }
    for (const { id, name, cat, level } of players) {
      const own = shares.get(libraryPlayer(id)) ?? []
      store.write(
        'insert into library_player (id, name, cat, level, games, engine) values (?, ?, ?, ?, ?, ?)', id, name, cat, level, own.length, engineStrength(own),
      )
    }
  }

  /** Answers the record's id. */
  private keep(game: BaseGame, [red, black]: [number, number], [redFace, blackFace]: [Face, Face], event: string | undefined, similar: BySide<number>): number {
    const { pool, at, result, reason, line, best, scores, group = '', round = '' } = game
    const opening = openingOf(fen, line)
    const chess = this.parts.records.keep({
      origin: originLibrary, open: 1, at, result, reason, fen, line, best, scores, similar,
      title: opening?.name ?? '', redname: redFace.name, blackname: blackFace.name,
      ...(redFace.level && { redgrade: redFace.level }), ...(blackFace.level && { blackgrade: blackFace.level }),
      ...(pool === 'computer' && { red_uid: red, black_uid: black }),
      ...(game.event && event && { event: { id: game.event, name: event } }),
    })
    if (pool === 'computer') return chess
    this.core.store.write(
      'insert into library_game (chess, pool, red, black, result, at, event, section, round, opening) values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)',
      chess, pools[pool], red, black, result, at, game.event ?? 0, group, round, opening?.id ?? 0,
    )
    return chess
  }
}

/** The shares of moves that the engine would have played too. */
function similarities({ line, best }: BaseGame): BySide<number> {
  const count = [0, 0]
  for (let start = 0; start < line.length; start += 4) if (line.startsWith(best.slice(start, start + 4), start)) count[(start / 4) % 2]! += 1
  const plies = line.length / 4
  return { red: count[0]! / Math.ceil(plies / 2), black: count[1]! / Math.max(1, Math.floor(plies / 2)) }
}
