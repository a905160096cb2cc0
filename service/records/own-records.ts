import { originOfSource } from '@/core/protocol/records'
import { errnoNoRight, errnoNotFound } from '@/core/protocol/errno'
import { lessonAiLevelRow } from '@/rules/ai-level'
import { otherSide, type Side } from '@/rules/board'
import type { Accounts } from '../accounts/accounts'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'
import type { ChessRecord } from './chess-record'
import type { Records } from './records'
import type { SavedTree } from './saved-tree'

interface Parts {
  accounts: Accounts
  records: Records
}

/** What is known of a new record beside its moves. */
interface NewRecord {
  source: keyof typeof originOfSource
  /** "" when the app has none. */
  attempt: string
  /** "" when nobody has given it one. */
  title?: string
  result: number
  reason: string
  /** The side that the computer had in practice. */
  computer?: Side
}

type Tags = Pick<ChessRecord, 'title' | 'redname' | 'blackname' | 'result'>

/** The records that users make; only its maker changes one. */
export class OwnRecords {
  private readonly core: Core
  private readonly parts: Parts
  private readonly rows: Table<ChessRecord>

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.rows = core.store.table('chess')
  }

  /** Those that practice has left by itself stand below the others. */
  page(uid: number, page: Page, words = ''): ChessRecord[] {
    return this.parts.records.page('maker = ?', [uid], words, page, `origin = ${originOfSource.practice}, id desc`)
  }

  /** Answers the record's id: the same one when an app tries again, because the first answer was lost. */
  create(uid: number, tree: SavedTree, { source, attempt, title, computer, ...ending }: NewRecord): number {
    const known = attempt ? this.rows.get({ maker: uid, attempt }) : undefined
    if (known?.id) return this.replace(known, tree)
    const { nickname } = this.parts.accounts.get(uid)
    const names = computer && { [computer]: lessonAiLevelRow.name, [otherSide(computer)]: nickname }
    return this.parts.records.keep({
      maker: uid, origin: originOfSource[source], at: seconds(this.core.clock), open: 0, ...ending, ...tree,
      title: title || (source === 'practice' ? '练习存档' : `${nickname}创建的动态棋谱`), redname: names?.red ?? '', blackname: names?.black ?? '',
      ...(attempt && { attempt }),
    })
  }

  update(uid: number, id: number, tree: SavedTree): number {
    return this.replace(this.own(uid, id), tree)
  }

  /** A title can be changed, but not taken away. */
  edit(uid: number, id: number, { title, ...tags }: Tags): void {
    const record = this.own(uid, id)
    this.rows.put({ ...record, ...tags, title: title || record.title })
  }

  /** What is gone already may be asked for again. */
  remove(uid: number, ids: readonly number[]): void {
    for (const id of ids) if (this.parts.records.get(id)) this.own(uid, id)
    for (const id of ids) this.rows.remove({ id })
  }

  private replace(record: ChessRecord, tree: SavedTree): number {
    return this.parts.records.keep({ ...record, ...tree })
  }

  private own(uid: number, id: number): ChessRecord {
    const record = this.parts.records.get(id)
    if (!record) throw refuse('棋谱不存在', errnoNotFound)
    if (record.maker !== uid) throw refuse('只能修改自己创建的棋谱', errnoNoRight)
    return record
  }
}
