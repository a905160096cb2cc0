import type { RecordRow } from '@/core/protocol/rows'
import type { Core } from '../core/core'
import type { Page } from '../core/store'
import type { Members } from '../members/members'
import type { ChessRecord } from './chess-record'
import type { Records } from './records'

interface Parts {
  members: Members
  records: Records
}

const roomTypes: Readonly<Record<number, RecordRow['roomType']>> = { 1: 'qlcp', 2: 'AI', 3: 'hydz', 4: 'QS' }

/** The games of people, as far as others may see them. */
export class PlayedGames {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  /** Newest first; `title` is any part of it. */
  page(uid: number, asker: number, { limit, offset }: Page, title = ''): RecordRow[] {
    if (!this.parts.members.shows(uid, asker, 'show_chess')) return []
    const rows = this.core.store.rows(
      `select id from chess where (red_uid = ?1 or black_uid = ?1) and (?2 = '' or instr(json_extract(doc, '$.title'), ?2) > 0)
       order by id desc limit ?3 offset ?4`,
      uid, title, limit, offset,
    )
    return rows.flatMap(({ id }) => {
      const record = this.parts.records.get(Number(id))
      return record ? rowOf(record) : []
    })
  }

  /** The record, if he may see it; from then on others may, too. */
  share(id: number, uid: number): ChessRecord | null {
    const record = this.find(id, uid)
    if (record && !record.open) this.core.store.write('update chess set open = 1 where id = ?', id)
    return record
  }

  /** Its maker and its players see a record; others once it was shared, or while a player shows his games. */
  find(id: number, uid: number): ChessRecord | null {
    const record = this.parts.records.get(id)
    if (!record) return null
    const players = [record.red_uid, record.black_uid].flatMap((player) => player ?? [])
    const isOpen = record.open || [record.maker, ...players].includes(uid) || players.some((one) => this.parts.members.shows(one, uid, 'show_chess'))
    return isOpen ? record : null
  }
}

function rowOf({ id = 0, title, at, line, result, redname, blackname, red_uid, origin }: ChessRecord): RecordRow {
  return {
    chessid: id, title, chesstime: at, movesLength: Math.ceil(line.length / 8), result, redname, blackname,
    ...(red_uid && { reduid: red_uid }), roomType: roomTypes[origin] ?? '', onlinesource: origin,
  }
}
