/*
 * Answers questions about the players of the library: lists, a single page, who follows whom, and
 * results against each opponent. Reading starts with base.open(), so that the tables are filled. A
 * player whose cat is empty has no page: page() and find() leave him out, yet he can appear among
 * the players of an event or as an opponent. Results are counted from library_game at each
 * question, while the number of a player's games is read from his own row.
 */
import { errnoNotFound } from '@/core/protocol/errno'
import type { LibraryPlayer, Opponent, OpponentSort, PlayerClass, Standing } from '@/core/protocol/library'
import type { PlainObject } from '@/core/json'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page } from '../core/store'
import type { GameBase } from './game-base'

/**
 * The bare question mark is the first in every statement that uses these columns, so the asker's
 * uid must be the first value bound.
 */
const columns = `id, name, cat, level, games, engine, (select count(*) from library_fan where player = id) as fans,
  exists (select 1 from library_fan where player = id and uid = ?) as followed`

/** Those who have played the games of the library. */
export class Players {
  private readonly core: Core
  private readonly base: GameBase

  constructor(core: Core, base: GameBase) {
    this.core = core
    this.base = base
  }

  /** Those who have a page, the most followed first. */
  page(asker: number, { cat, words }: { cat: PlayerClass | ''; words: string }, { limit, offset }: Page): LibraryPlayer[] {
    this.base.open()
    const rows = this.core.store.rows(
      `select ${columns} from library_player where (cat = ?2 or ?2 = '' and cat <> '') and (?3 = '' or instr(lower(name), lower(?3)) > 0)
       order by fans desc, games desc, id limit ?4 offset ?5`,
      asker, cat, words, limit, offset,
    )
    return rows.map(playerRow)
  }

  /** Who has no page isn't there. */
  find(id: number, asker: number): LibraryPlayer | null {
    this.base.open()
    // No row comes back for a player without a class, even if the id exists.
    const row = this.core.store.row(`select ${columns} from library_player where id = ? and cat <> ''`, asker, id)
    return row ? playerRow(row) : null
  }

  need(id: number, asker: number): LibraryPlayer {
    const player = this.find(id, asker)
    if (!player) throw refuse('棋手不存在', errnoNotFound)
    return player
  }

  /** Those of an event, the strongest first. */
  ofEvent(event: number, asker: number, { limit, offset }: Page): LibraryPlayer[] {
    this.base.open()
    // union names a player once, even if he had both colours in the event.
    const rows = this.core.store.rows(
      `select ${columns} from library_player
       where id in (select red from library_game where event = ?2 union select black from library_game where event = ?2)
       order by engine desc, id limit ?3 offset ?4`,
      asker, event, limit, offset,
    )
    return rows.map(playerRow)
  }

  /** Follows the player or gives him up; true: the user follows him now. */
  toggleFollow(id: number, uid: number): boolean {
    // Refuses an id without a page before anything is written, so nobody follows a player who
    // can't be shown.
    this.need(id, uid)
    const { store } = this.core
    // The delete itself tells whether he was followed: a changed row means that he was, and the
    // work is done.
    if (store.write('delete from library_fan where player = ? and uid = ?', id, uid).changes > 0) return false
    store.write('insert into library_fan (player, uid) values (?, ?)', id, uid)
    return true
  }

  forget(uid: number): void {
    this.core.store.write('delete from library_fan where uid = ?', uid)
  }

  /** How he did against each of the others, or against one. */
  opponents(id: number, order: OpponentSort, { limit, offset }: Page, only?: number): Opponent[] {
    this.base.open()
    // Gives one row for each opponent, side and result, with the number of such games; side is 1
    // where the player had red and 2 where he had black. A null in ?2 lets every opponent through.
    const rows = this.core.store.rows(
      `select other, name, level, cat, side, result, times from (
         select black as other, 1 as side, result, count(*) as times from library_game where red = ?1 group by black, result
         union all select red, 2, result, count(*) from library_game where black = ?1 group by red, result
       ) join library_player on id = other where ?2 is null or other = ?2`,
      id, only ?? null,
    )
    const met = new Map<unknown, PlainObject[]>()
    // Gathers the rows of each opponent, so every group has at least one.
    for (const row of rows) met.set(row.other, [...(met.get(row.other) ?? []), row])
    const all = [...met.values()].map(opponentOf)
    const value = { games: (one: Opponent) => one.total, rate: (one: Opponent) => one.rate, net: (one: Opponent) => one.net }[order]
    // The page is cut after sorting, because rate and net are worked out here and not in the
    // database. Equal values go by the number of games and then by id, which keeps the pages
    // steady.
    return all.sort((a, b) => value(b) - value(a) || b.total - a.total || a.oppid - b.oppid).slice(offset, offset + limit)
  }
}

/**
 * The engine's value is rounded to two places, 2712.346 to 2712.35, and left out where the
 * database has none.
 */
function playerRow({ id, name, level, games, engine, fans, followed }: PlainObject): LibraryPlayer {
  return {
    id: Number(id), playername: String(name), playerlevel: String(level), photo: '', chesssum: Number(games), followsum: Number(fans),
    ...(typeof engine === 'number' && { engine: Math.round(100 * engine) / 100 }), isFollow: followed ? 1 : 0,
  }
}

function opponentOf(games: readonly PlainObject[]): Opponent {
  // Name, level and class are the same in all rows of one opponent, so the first will do.
  const { other, name, level, cat } = games[0] ?? {}
  const all = standing(games)
  return {
    oppid: Number(other), playername: String(name), playerlevel: String(level), photo: '', oppstatus: cat ? 1 : 0, ...all, net: all.win - all.loss,
    red: standing(games.filter(({ side }) => side === 1)), black: standing(games.filter(({ side }) => side === 2)),
  }
}

/** The sums of rows for each side and result. */
function standing(rows: readonly PlainObject[]): Standing {
  const sum = (counts: (row: PlainObject) => boolean): number => rows.filter(counts).reduce((total, { times }) => total + Number(times), 0)
  // Side and result share their numbers, so equal ones mean a win. Three wins with red, two losses
  // with black and a draw give total 6, win 3, draw 1, loss 2 and rate 0.5.
  const [total, win, draw] = [sum(() => true), sum(({ side, result }) => side === result), sum(({ result }) => result === 3)]
  return { total, win, draw, loss: total - win - draw, rate: total > 0 ? win / total : 0 }
}
