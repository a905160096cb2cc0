import { originOfRoom } from '@/core/protocol/records'
import { errnoNotFound } from '@/core/protocol/errno'
import type { Accounts } from '../accounts/accounts'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page } from '../core/store'
import type { Members } from '../members/members'
import type { ChessRecord } from './chess-record'
import type { Records } from './records'

interface Parts {
  accounts: Accounts
  members: Members
  records: Records
  /** Whether the record belongs to a course that lets him watch it. */
  isTaught(record: number, uid: number): boolean
}

const listed = '(red_uid = ? or black_uid = ?) and id not in (select chess from chess_hidden where uid = ?)'

/** The games of people, as far as others may see them. */
export class PlayedGames {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  /** Newest first, without those that he has taken off his list. */
  page(uid: number, asker: number, page: Page, words = ''): ChessRecord[] {
    if (!this.parts.members.shows(uid, asker, 'show_chess')) return []
    return this.parts.records.page(listed, [uid, uid, uid], words, page)
  }

  /** His own at the AI levels. */
  pageOfLevels(uid: number, page: Page, words = ''): ChessRecord[] {
    return this.parts.records.page(`${listed} and origin = ?`, [uid, uid, uid, originOfRoom.AI], words, page)
  }

  /** Takes games off his list; the other player keeps them. */
  hide(uid: number, ids: readonly number[]): void {
    const sql = 'insert or ignore into chess_hidden (chess, uid) select id, ?1 from chess where id = ?2 and (red_uid = ?1 or black_uid = ?1)'
    for (const id of ids) this.core.store.write(sql, uid, id)
  }

  need(id: number, uid: number): ChessRecord {
    const record = this.find(id, uid)
    if (!record) throw refuse('棋谱不存在或未公开', errnoNotFound)
    return record
  }

  /** The record, if he may see it; once its maker or a player has shared it, others may, too. */
  share(id: number, uid: number): ChessRecord | null {
    const record = this.find(id, uid)
    if (record && !record.open && owners(record).includes(uid)) this.core.store.write('update chess set open = 1 where id = ?', id)
    return record
  }

  /** Its maker and its players see a record, others once it was shared or while a player shows his games, and learners that of a section. */
  find(id: number, uid: number): ChessRecord | null {
    const record = this.parts.records.get(id)
    if (!record) return null
    const isOpen = record.open || owners(record).includes(uid) || playersOf(record).some((one) => this.shows(one, uid))
      || this.parts.isTaught(id, uid)
    return isOpen ? record : null
  }

  /** A bot has nothing to hide, but his opponent may. */
  private shows(player: number, asker: number): boolean {
    return this.parts.accounts.get(player).bot === 0 && this.parts.members.shows(player, asker, 'show_chess')
  }
}

function playersOf({ red_uid: red, black_uid: black }: ChessRecord): number[] {
  return [red, black].flatMap((player) => player ?? [])
}

/** Those who may give it away. */
export function owners(record: ChessRecord): number[] {
  return [...playersOf(record), ...(record.maker ? [record.maker] : [])]
}
