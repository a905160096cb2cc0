/*
 * Reads the tree of events from the library's tables: folders and events, then the groups and
 * rounds within an event. Folders and events share one table, and a year above 0 marks an event.
 * Groups and rounds have no table here; they are gathered from the columns `section` and `round`
 * of the games. The queries run through `rows`, which opens the base first, and `nodeOf` brings
 * most results into one shape.
 */
import type { EventNode, EventRow, EventTotals } from '@/core/protocol/library'
import type { PlainObject } from '@/core/json'
import type { Core } from '../core/core'
import type { Page } from '../core/store'
import type { GameBase } from './game-base'

/** Of an event. */
const counts = `
  (select count(distinct nullif(section, '')) from library_game where event = library_event.id) as sections,
  (select count(distinct nullif(round, '')) from library_game where event = library_event.id) as rounds,
  (select count(*) from library_game where event = library_event.id) as games`

/** The events of the library, in folders, some with groups and rounds. */
export class Events {
  private readonly core: Core
  private readonly base: GameBase

  constructor(core: Core, base: GameBase) {
    this.core = core
    this.base = base
  }

  totals(): EventTotals {
    const row = this.rows(
      `select (select count(*) from library_event where year > 0) as events, (select count(*) from library_player where cat <> '') as players`,
    )[0]
    return { eventNums: Number(row?.events), playerNums: Number(row?.players) }
  }

  /** "" for an event that isn't there. */
  nameOf(id: number): string {
    // The condition on the year makes a folder's id give "" as well.
    return String(this.rows('select name from library_event where id = ? and year > 0', id)[0]?.name ?? '')
  }

  newest({ limit, offset }: Page): EventRow[] {
    // `counts` refers to `library_event` by name, so the outer query mustn't give that table an
    // alias. Within a year, the event with the latest game comes first, and those without games
    // come after the others.
    return this.rows(
      `select id, name, year, ${counts} from library_event where year > 0
       order by year desc, (select max(at) from library_game where event = library_event.id) desc, id desc limit ? offset ?`,
      limit, offset,
    ).map((row) => ({ ...nodeOf(row), year: Number(row.year) }))
  }

  /** What lies in a folder; 0 is the top. */
  inFolder(parent: number, { limit, offset }: Page): EventNode[] {
    // `haschild` is the number of children, not a flag; the sort compares it with 0 so that all
    // entries with children come first, however many they have. The inner table needs its alias to
    // be told from the outer one.
    return this.rows(
      `select id, name, (select count(*) from library_event as child where child.parent = library_event.id) as haschild, ${counts}
       from library_event where parent = ? order by haschild > 0 desc, year desc, id limit ? offset ?`,
      parent, limit, offset,
    ).map(nodeOf)
  }

  groups(event: number, { limit, offset }: Page): EventNode[] {
    // A group has no id of its own and borrows the lowest game id in it, which also sets the
    // order. Games without a group don't count here.
    return this.rows(
      `select min(chess) as id, section as name, count(distinct nullif(round, '')) as rounds, count(*) as games
       from library_game where event = ? and section <> '' group by section order by id limit ? offset ?`,
      event, limit, offset,
    ).map(nodeOf)
  }

  /** Of one group, or of the whole event. */
  rounds(event: number, group: string, { limit, offset }: Page): EventNode[] {
    // The parameters are numbered because the group is used twice. With "" for the group, rounds
    // of the same name in different groups merge into one row.
    return this.rows(
      `select min(chess) as id, round as name, count(*) as games from library_game
       where event = ?1 and round <> '' and (?2 = '' or section = ?2) group by round order by id limit ?3 offset ?4`,
      event, group, limit, offset,
    ).map(nodeOf)
  }

  private rows(sql: string, ...values: (string | number)[]): PlainObject[] {
    // Must come before the query, so new queries should go through this method too.
    this.base.open()
    return this.core.store.rows(sql, ...values)
  }
}

/**
 * Columns that a query doesn't select become 0, but `games` has no such default and every query
 * that ends here must select it.
 */
function nodeOf({ id, name, haschild, sections, rounds, games }: PlainObject): EventNode {
  return {
    id: Number(id), name: String(name), haschild: Number(haschild ?? 0), group: Number(sections ?? 0), round: Number(rounds ?? 0), chesssum: Number(games),
  }
}
