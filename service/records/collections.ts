import { errnoCollectLimit } from '@/core/protocol/errno'
import { words as agreed } from '@/core/protocol/words'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'
import type { Orders } from '../orders/orders'
import { searchedText } from './records'

/** What lies in folders. */
export type CollectKind = 'chess' | 'fen'
/** What has a heart on its page. */
export type FavouriteKind = 'lesson' | 'teacher'

export interface Collected {
  id?: number
  uid: number
  kind: CollectKind | FavouriteKind
  /** An id, or a position. */
  ref: string
  /** 0 is the one that everybody has. */
  folder: number
  at: number
  remark: string
  /** A position that is seen from black's side. */
  reverse?: 0 | 1
}

interface Filing {
  folder: number
  reverse?: 0 | 1
  /** The app knows what to offer when a collection is full. */
  knowsLimit?: boolean
}

/** By one of these. */
export type PositionFilter = { tag: number } | { keyword: string } | { folder: number }

/** Of each kind, without a membership. */
export const freeItems = 50

const kindNames: Record<CollectKind, string> = { chess: '棋谱', fen: '局面' }

/** What people collect. */
export class Collections {
  private readonly core: Core
  private readonly orders: Orders
  private readonly items: Table<Collected>

  constructor(core: Core, orders: Orders) {
    this.core = core
    this.orders = orders
    this.items = core.store.table('collect')
  }

  has(uid: number, kind: Collected['kind'], ref: string): boolean {
    return this.items.get({ uid, kind, ref }) !== undefined
  }

  count(uid: number, kind: CollectKind): number {
    return this.items.count({ uid, kind })
  }

  /** What is there already moves to the folder; all of it finds room, or nothing changes. */
  file(uid: number, kind: CollectKind, refs: readonly string[], { folder, reverse, knowsLimit = true }: Filing): void {
    const at = seconds(this.core.clock)
    const filed = [...new Set(refs)].map((ref): Collected => ({
      ...(this.items.get({ uid, kind, ref }) ?? { uid, kind, ref, at, remark: '' }), folder, ...(reverse !== undefined && { reverse }),
    }))
    this.needRoom(uid, kind, filed.filter(({ id }) => id === undefined).length, knowsLimit)
    for (const item of filed) this.items.put(item)
  }

  /** Refuses so many more than he may keep. */
  needRoom(uid: number, kind: CollectKind, more: number, knowsLimit = true): void {
    if (more === 0 || this.orders.membership(uid).ai || this.count(uid, kind) + more <= freeItems) return
    const full = `最多可收藏 ${freeItems} 个${kindNames[kind]}`
    throw knowsLimit ? refuse(`${full}，${agreed.paywall}无限收藏`, errnoCollectLimit) : refuse(full)
  }

  /** For those who have been promised the record of a game that was still played. */
  keepPromise(uids: readonly number[], chessid: number): void {
    const [at, ref] = [seconds(this.core.clock), String(chessid)]
    for (const uid of uids) if (!this.has(uid, 'chess', ref)) this.items.put({ uid, kind: 'chess', ref, folder: 0, at, remark: '' })
  }

  /** True: he has it now. */
  toggle(uid: number, kind: FavouriteKind, id: number): boolean {
    const ref = String(id)
    if (this.items.remove({ uid, kind, ref }) > 0) return false
    this.items.put({ uid, kind, ref, folder: 0, at: seconds(this.core.clock), remark: '' })
    return true
  }

  /** Their ids, newest first. */
  favourites(uid: number, kind: FavouriteKind, page: Page): number[] {
    return this.items.find({ uid, kind }, { order: 'id desc', ...page }).map(({ ref }) => Number(ref))
  }

  drop(uid: number, kind: CollectKind, refs: readonly string[]): void {
    for (const ref of refs) this.items.remove({ uid, kind, ref })
  }

  /** With folders and tags. */
  forget(uid: number): void {
    for (const table of ['collect', 'collect_folder', 'collect_tag']) this.core.store.write(`delete from ${table} where uid = ?`, uid)
  }

  remark(uid: number, fen: string, remark: string): void {
    const item = this.items.get({ uid, kind: 'fen', ref: fen })
    if (!item) throw refuse('该局面未收藏')
    this.items.put({ ...item, remark })
  }

  /** The ids of collected records, newest first; without a folder those of all. `words` are any part of title or names. */
  records(uid: number, { folder, words }: { folder?: number; words: string }, { limit, offset }: Page): number[] {
    const sql = `
      select chess.id from collect join chess on chess.id = cast(collect.ref as integer)
      where uid = ?1 and kind = 'chess' and (?2 is null or folder = ?2) and (?3 = '' or instr(${searchedText}, lower(?3)) > 0)
      order by collect.id desc limit ?4 offset ?5`
    return this.core.store.rows(sql, uid, folder ?? null, words, limit, offset).map(({ id }) => Number(id))
  }

  /** Newest first; a keyword is any part of a remark or of a tag's name. */
  positions(uid: number, filter: PositionFilter, { limit, offset }: Page): Collected[] {
    const [condition, value] = conditionOf(filter)
    const sql = `select id from collect where uid = ? and kind = 'fen' and ${condition} order by id desc limit ? offset ?`
    return this.core.store.rows(sql, uid, value, limit, offset).flatMap(({ id }) => this.items.get({ id: Number(id) }) ?? [])
  }
}

function conditionOf(filter: PositionFilter): [sql: string, value: number | string] {
  if ('tag' in filter) return ['id in (select collect from collect_tagged where tag = ?)', filter.tag]
  if ('folder' in filter) return ['folder = ?', filter.folder]
  const named = 'select collect from collect_tagged join collect_tag on id = tag where instr(lower(name), word) > 0'
  return [`exists (select 1 from (select lower(?) as word) where instr(lower(remark), word) > 0 or collect.id in (${named}))`, filter.keyword]
}
