/*
 * Turns a filter into SQL conditions on library_game and answers with a page of games; it also
 * picks the words offered before anybody has typed. Names are first looked up as lists of ids,
 * which travel to the query as JSON text, and the rows found there lead to the full records. Both
 * public methods call base.open() first, since the tables may still be empty. Games of the
 * computer are not found here, because GameBase puts none of them into library_game.
 */
import type { LibraryGame } from '@/core/protocol/library'
import type { Core } from '../core/core'
import type { Page } from '../core/store'
import { recordRow } from '../records/record-view'
import type { Records } from '../records/records'
import { countGames, type GameTrees } from '../trees/game-trees'
import type { GameBase } from './game-base'
import { openings } from '../trees/openings'

/** What a game must have; "" and 0 ask for nothing. Words are any part of a name. */
export interface GameFilter {
  /** In names of players, events and openings. */
  keyword?: string
  red?: string
  black?: string
  /** With either colour. */
  names?: readonly string[]
  event?: string
  /**
   * Sought in the names of openings, not in the title of the record.
   */
  title?: string
  /**
   * In seconds, like the games' own time; both ends count as inside.
   */
  from?: number
  until?: number
  eventId?: number
  /**
   * Section and round must match exactly, unlike the words above.
   */
  group?: string
  round?: string
  player?: number
  /**
   * Has an effect only together with player.
   */
  opponent?: number
}

interface Parts {
  base: GameBase
  records: Records
  trees: GameTrees
}

/** A list without ids. */
const none = '[]'
/**
 * One bound value carries the whole list, so the number of placeholders doesn't depend on how many
 * ids were found.
 */
const inList = (column: string): string => `${column} in (select value from json_each(?))`

/** Finds games of the library. */
export class GameSearch {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  /** Newest first. */
  page(filter: GameFilter, { limit, offset }: Page): LibraryGame[] {
    this.parts.base.open()
    const conditions = this.conditions(filter)
    // The brackets are needed: some conditions contain "or", which binds more weakly than the
    // "and" between them.
    const where = conditions.map(([sql]) => `(${sql})`).join(' and ')
    const rows = this.core.store.rows(
      `select chess, red from library_game ${where && `where ${where}`} order by chess desc limit ? offset ?`, ...conditions.flatMap(([, ...values]) => values), limit, offset,
    )
    return rows.flatMap(({ chess, red }) => {
      const record = this.parts.records.get(Number(chess))
      // A game without its record is left out, so a page can be shorter than its limit.
      if (!record) return []
      const row = recordRow(record)
      return { ...row, id: row.chessid, eventName: row.eventName ?? row.title, addtime: record.at, playerid: Number(red) }
    })
  }

  /** What many look for: whom most follow, the openings that are played most, the newest events. */
  hotWords(): string[] {
    const { base, trees } = this.parts
    base.open()
    const names = (sql: string): string[] => this.core.store.rows(sql).map(({ name }) => String(name))
    // Sorts a copy by the number of masters' games and keeps the first two.
    const played = [...trees.openings({ pool: 'masters' })].sort(([, a], [, b]) => countGames(b) - countGames(a)).slice(0, 2)
    return [
      ...names(`select name from library_player where cat <> '' order by (select count(*) from library_fan where player = id) desc, games desc, id limit 4`),
      ...played.flatMap(([id]) => openings.find((one) => one.id === id)?.name ?? []),
      ...names('select name from library_event where year > 0 order by year desc, id desc limit 2'),
    ]
  }

  /**
   * Each entry is a piece of SQL followed by its values, as many as it has question marks and in
   * the same order; page() strings both together.
   */
  private conditions(filter: GameFilter): [sql: string, ...values: (string | number)[]][] {
    const { keyword, red, black, names = [], event, title, from, until, eventId, group, round, player, opponent } = filter
    const found: [string, ...(string | number)[]][] = []
    if (keyword) {
      const players = this.players(keyword)
      // An empty list would cost a look at every game.
      const lists = Object.entries({ red: players, black: players, event: this.events(keyword), opening: openingsNamed(keyword) }).filter(([, ids]) => ids !== none)
      // A keyword that fits only events 4 and 7 leaves "event in (…)" with the value [4,7]. One
      // that fits nothing becomes "false", so no game is found rather than every game.
      found.push([lists.map(([column]) => inList(column)).join(' or ') || 'false', ...lists.map(([, ids]) => ids)])
    }
    // If nobody has such a name the list is [], which no game satisfies.
    if (red) found.push([inList('red'), this.players(red)])
    if (black) found.push([inList('black'), this.players(black)])
    // Blank names drop out first, so a second name alone is treated like a first one.
    const [one, other] = names.filter(Boolean).map((name) => this.players(name))
    if (one && other) found.push([`${inList('red')} and ${inList('black')} or ${inList('red')} and ${inList('black')}`, one, other, other, one])
    else if (one) found.push([`${inList('red')} or ${inList('black')}`, one, one])
    if (event) found.push([inList('event'), this.events(event)])
    if (title) found.push([inList('opening'), openingsNamed(title)])
    if (from) found.push(['at >= ?', from])
    if (until) found.push(['at <= ?', until])
    if (eventId) found.push(['event = ?', eventId])
    if (group) found.push(['section = ?', group])
    if (round) found.push(['round = ?', round])
    if (player && opponent) found.push(['red = ? and black = ? or red = ? and black = ?', player, opponent, opponent, player])
    else if (player) found.push(['red = ? or black = ?', player, player])
    return found
  }

  private players(words: string): string {
    return this.idsOf('library_player', words)
  }

  private events(words: string): string {
    return this.idsOf('library_event', words)
  }

  /**
   * instr takes % and _ as plain characters, which "like" would not. The table's name goes
   * straight into the SQL and must stay one of these two.
   */
  private idsOf(table: 'library_player' | 'library_event', words: string): string {
    return JSON.stringify(this.core.store.rows(`select id from ${table} where instr(lower(name), lower(?)) > 0`, words).map(({ id }) => id))
  }
}

/**
 * Upper and lower case differ here, unlike in names of players and events.
 */
function openingsNamed(words: string): string {
  return JSON.stringify(openings.filter(({ name }) => name.includes(words)).map(({ id }) => id))
}
