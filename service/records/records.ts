import { originComputer, originOfRoom } from '@/core/protocol/records'
import { lessonAiLevelRow } from '@/rules/ai-level'
import { otherSide, type Side } from '@/rules/board'
import { toStep4List } from '@/rules/game-line'
import { closedName } from '../accounts/account'
import type { Accounts } from '../accounts/accounts'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Page, Table } from '../core/store'
import { userPlayer, type GameTrees, type TreeGame } from '../trees/game-trees'
import type { ChessRecord, RecordTree } from './chess-record'

/** What a search looks for words in: title and names. */
export const searchedText =
  "lower(json_extract(chess.doc, '$.title') || char(10) || json_extract(chess.doc, '$.redname') || char(10) || json_extract(chess.doc, '$.blackname'))"

interface Parts {
  accounts: Accounts
  trees: GameTrees
}

interface ComputerGame {
  uid: number
  computer: Side
  /** The level's name, "" without one. */
  levelName: string
  fen: string
  /** In coordinates. */
  moves: readonly string[]
  result: number
  reason: string
}

type NewRecord = Omit<ChessRecord, 'id' | 'at' | 'open' | 'line'> & {
  /** Unix seconds; else it has just ended. */
  at?: number
  /** In coordinates. */
  moves: readonly string[]
}

/** The games that are kept. */
export class Records {
  private readonly core: Core
  private readonly accounts: Accounts
  private readonly trees: GameTrees
  private readonly records: Table<ChessRecord>
  private readonly longParts: Table<RecordTree & { chess: number }>

  constructor(core: Core, { accounts, trees }: Parts) {
    this.core = core
    this.accounts = accounts
    this.trees = trees
    this.records = core.store.table('chess')
    this.longParts = core.store.table('chess_tree')
  }

  get(id: number): ChessRecord | undefined {
    return this.records.get({ id })
  }

  /** `whose` is a condition and `order` an order, both written in the code; `words` any part of title or names. */
  page(whose: string, values: readonly number[], words: string, { limit, offset }: Page, order = 'id desc'): ChessRecord[] {
    const rows = this.core.store.rows(
      `select id from chess where ${whose} and (? = '' or instr(${searchedText}, lower(?)) > 0) order by ${order} limit ? offset ?`,
      ...values, words, words, limit, offset,
    )
    return rows.flatMap(({ id }) => this.get(Number(id)) ?? [])
  }

  /** What he has made himself goes; the games that he has played stay, without his name. */
  forget(uid: number): void {
    this.records.remove({ maker: uid })
    for (const side of ['red', 'black'] as const) {
      this.core.store.write(`update chess set doc = json_set(doc, '$.${side}name', ?) where ${side}_uid = ?`, closedName, uid)
    }
  }

  /** Leaves so many ids free for records that come with theirs, and answers the first. */
  reserve(count: number): number {
    const { id } = this.core.store.write("insert into chess (origin, result, at, open, doc) values (0, 4, 0, 0, '{}')")
    this.core.store.write('delete from chess where id = ?', id)
    this.core.store.write("update sqlite_sequence set seq = ? where name = 'chess'", id + count - 1)
    return id
  }

  /** A new record, or a changed one; answers its id. */
  keep({ tree, notes, ...record }: ChessRecord & RecordTree): number {
    const added = this.records.put(record)
    const id = record.id ?? added
    if (tree !== undefined) this.longParts.put({ chess: id, tree, notes })
    return id
  }

  /** Nothing for a game without variations. */
  treeOf({ id }: ChessRecord): RecordTree {
    return this.longParts.get({ chess: id }) ?? {}
  }

  /** Keeps a game that was played here. */
  add({ moves, ...facts }: NewRecord): number {
    const record = { at: seconds(this.core.clock), ...facts, open: 0 as const, line: toStep4List(moves).join('') }
    const id = this.records.put(record)
    this.trees.add([this.treeGame({ ...record, id })])
    return id
  }

  /** For databases that are older than the trees. */
  plantTrees(): void {
    const played = this.core.store.rows('select id from chess where red_uid is not null or black_uid is not null')
    this.trees.add(played.flatMap(({ id }) => this.get(Number(id)) ?? []).map((record) => this.treeGame(record)))
  }

  /** It counts for the people who played it; between two of them a rated game counts for all. */
  private treeGame({ id = 0, fen, line, result, origin, red_uid, black_uid, best }: ChessRecord): TreeGame {
    const [red, black] = [red_uid, black_uid].map((uid) => (uid && this.accounts.get(uid).bot === 0 ? userPlayer(uid) : undefined))
    const pool = origin === originOfRoom.QLCP && red && black ? 'amateurs' : 'none'
    return { chess: id, pool, fen, line, result, red, black, isScored: best !== undefined }
  }

  /** How often his moves were the engine's, in his last rated games. */
  similarities(uid: number, games: number): number[] {
    const sql =
      "select case red_uid when ? then json_extract(doc, '$.similar.red') else json_extract(doc, '$.similar.black') end as similar " +
      'from chess where (red_uid = ? or black_uid = ?) and origin = ? order by id desc limit ?'
    const rows = this.core.store.rows(sql, uid, uid, uid, originOfRoom.QLCP, games)
    return rows.flatMap(({ similar }) => (typeof similar === 'number' ? [similar] : []))
  }

  addComputerGame({ uid, computer, levelName, fen, moves, result, reason }: ComputerGame): number {
    const { nickname } = this.accounts.get(uid)
    const names = { [computer]: lessonAiLevelRow.name, [otherSide(computer)]: nickname }
    return this.add({
      ...(computer === 'red' ? { black_uid: uid } : { red_uid: uid }),
      origin: originComputer,
      result,
      title: levelName ? `人机·${levelName}` : '人机对局',
      redname: names.red ?? '',
      blackname: names.black ?? '',
      fen,
      moves,
      reason,
    })
  }
}
