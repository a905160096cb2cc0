import Database from 'libsql'
import { mkdirSync, rmSync } from 'node:fs'
import { open } from 'node:fs/promises'
import path from 'node:path'
import { isPlainObject, type PlainObject } from '@/core/json'

type Value = string | number | null

/** Append-only: a step that has landed is never edited. The names are unique in the whole service. */
export type Steps = Readonly<Record<string, string>>

/** The rows of a list that are asked for. */
export interface Page {
  limit: number
  offset: number
}

interface Selection extends Partial<Page> {
  /** SQL after "order by", written in the code. */
  order?: string
}

const fileName = 'service.db'

/** The log goes into the file after so many writes or characters of long texts. Everybody waits meanwhile: for each page once, however often it was written. */
const longestLog = { writes: 4000, texts: 2_000_000 }
const longText = 4096

/** Only what the service itself wrote: the folder may hold other things. */
export function removeData(dataDir: string): void {
  for (const name of [fileName, `${fileName}-wal`, `${fileName}-shm`, 'media', 'endings']) {
    rmSync(path.join(dataDir, name), { recursive: true, force: true })
  }
}

/** The database file. Statements are written in the code, values are always bound. */
export class Store {
  private readonly file: string
  private readonly db: Database.Database
  private readonly prepared = new Map<string, Database.Statement>()
  private readonly tables = new Map<string, Table<object>>()
  private inside = false
  /** Whether the transaction has anything to take back. */
  private hasWritten = false
  private logged = { writes: 0, texts: 0 }
  private isEmptyingLog = false
  private readonly listeners: (() => void)[] = []

  constructor(dataDir: string, steps: Steps, now: number) {
    mkdirSync(dataDir, { recursive: true })
    this.file = path.join(dataDir, fileName)
    this.db = new Database(this.file, { timeout: 500 })
    try {
      this.db.exec('pragma locking_mode = exclusive')
      this.db.exec('pragma journal_mode = wal')
      // A killed process loses nothing this way; only a power cut can take the last moments.
      this.db.exec('pragma synchronous = normal')
      // Only if `emptyLog` can't: whoever writes then waits for the disk.
      this.db.exec('pragma wal_autocheckpoint = 40000')
      this.transaction(() => this.migrate(steps, now))
    } catch (error) {
      this.db.close()
      throw this.explained(error)
    }
  }

  /** What `run` writes is kept as a whole or not at all. */
  transaction<T>(run: () => T): T {
    if (this.inside) return run()
    this.inside = true
    this.hasWritten = false
    try {
      const result = run()
      // Its failure would come too late to take anything back.
      if (result instanceof Promise) throw new Error('a transaction can’t wait')
      if (this.hasWritten) this.statement('commit').run([])
      return result
    } catch (error) {
      if (this.db.inTransaction) this.db.exec('rollback')
      if (this.hasWritten) for (const listener of this.listeners) listener()
      throw this.explained(error)
    } finally {
      this.inside = false
    }
  }

  /** Called when something that was written has been taken back. */
  onTakenBack(listener: () => void): void {
    this.listeners.push(listener)
  }

  rows(sql: string, ...values: Value[]): PlainObject[] {
    try {
      return this.statement(sql).all(values).filter(isPlainObject)
    } catch (error) {
      throw this.explained(error)
    }
  }

  row(sql: string, ...values: Value[]): PlainObject | undefined {
    return this.rows(sql, ...values)[0]
  }

  /** Answers how many rows it touched and the key of the last new one. */
  write(sql: string, ...values: Value[]): { changes: number; id: number } {
    this.begin()
    const { changes, lastInsertRowid } = this.statement(sql).run(values)
    this.logged.writes += 1
    for (const value of values) if (typeof value === 'string' && value.length > longText) this.logged.texts += value.length
    const isLong = this.logged.writes > longestLog.writes || this.logged.texts > longestLog.texts
    if (isLong && !this.isEmptyingLog) void this.emptyLog()
    return { changes, id: Number(lastInsertRowid) }
  }

  /** `Row` names the table's columns and, beside them, whatever stands in its column `doc`. */
  table<Row extends object>(name: string): Table<Row> {
    const known = this.tables.get(name) ?? new Table<object>(this, name)
    this.tables.set(name, known)
    // The capability that owns the table is the only one that names its rows.
    return known as Table<Row>
  }

  close(): void {
    // The driver holds on to its lock as long as a statement lives, so the lock is given back by hand.
    this.db.exec('pragma journal_mode = delete')
    this.db.exec('pragma locking_mode = normal')
    this.rows('select 1 from migration limit 1')
    this.db.close()
  }

  /** Before the first thing that a transaction writes: most only read, and the file belongs to this process alone. */
  private begin(): void {
    if (this.inside && !this.hasWritten) this.statement('begin').run([])
    this.hasWritten = true
  }

  /** In a turn of its own, when the disk has taken in the log: that takes longest, and so nobody waits for it. */
  private async emptyLog(): Promise<void> {
    this.isEmptyingLog = true
    this.logged = { writes: 0, texts: 0 }
    try {
      const log = await open(`${this.file}-wal`, 'r+')
      try {
        await log.datasync()
        if (this.db.open) this.db.exec('pragma wal_checkpoint(passive)')
      } finally {
        await log.close()
      }
    } catch {
      // The disk is full: all is kept in the log, and goes into the file another time.
    } finally {
      this.isEmptyingLog = false
    }
  }

  /** Says what to do where the machine is at fault. */
  private explained(error: unknown): unknown {
    if (!(error instanceof Error && 'code' in error)) return error
    const { file } = this
    const faults: Readonly<Record<string, string>> = {
      SQLITE_BUSY: `Another service is using ${path.dirname(file)}. Stop it, or set DATA_DIR and PORT.`,
      SQLITE_FULL: `The disk is full. Make room for ${file}.`,
      SQLITE_CORRUPT: `${file} is damaged. Stop the service and put a copy in its place, or save what can be read with "sqlite3 ${file} .recover", or start anew with --reset.`,
      SQLITE_NOTADB: `${file} is no database. Put a copy in its place, or start anew with --reset.`,
    }
    const code = String(error.code)
    const fault = faults[code] ?? faults[code.split('_', 2).join('_')]
    return new Error(fault ?? `${file}: ${error.message}`, { cause: error })
  }

  private statement(sql: string): Database.Statement {
    const statement = this.prepared.get(sql) ?? this.db.prepare(sql)
    this.prepared.set(sql, statement)
    return statement
  }

  private migrate(steps: Steps, now: number): void {
    this.begin()
    this.db.exec('create table if not exists migration (name text primary key, at integer not null)')
    const done = new Set(this.rows('select name from migration').map((row) => String(row.name)))
    const unknown = [...done].find((name) => !(name in steps))
    if (unknown) throw new Error(`The database was written by a newer version ("${unknown}"). Update, or start anew with --reset.`)
    for (const [name, sql] of Object.entries(steps)) {
      if (done.has(name)) continue
      this.db.exec(sql)
      this.write('insert into migration (name, at) values (?, ?)', name, now)
    }
  }
}

/** Rows of one table; fields without a column of their own are kept in `doc`. */
export class Table<Row extends object> {
  private readonly store: Store
  private readonly name: string
  private readonly columns: ReadonlySet<string>
  private readonly key: readonly string[]
  /** By the fields that are written. */
  private readonly puts = new Map<string, string>()
  private readonly changes = new Map<string, string>()

  constructor(store: Store, name: string) {
    const columns = store.rows('select name, pk from pragma_table_info(?) order by pk', name)
    if (columns.length === 0) throw new Error(`no table ${name}`)
    this.store = store
    this.name = name
    this.columns = new Set(columns.map((column) => String(column.name)))
    this.key = columns.filter((column) => Number(column.pk) > 0).map((column) => String(column.name))
  }

  get(where: Partial<Row>): Row | undefined {
    return this.find(where, { limit: 1 })[0]
  }

  find(where: Partial<Row> = {}, { order, limit = -1, offset = 0 }: Selection = {}): Row[] {
    const { text, values } = this.condition(where)
    const sql = `select * from ${this.name}${text}${order ? ` order by ${order}` : ''} limit ? offset ?`
    return this.store.rows(sql, ...values, limit, offset).map((row) => this.read(row))
  }

  count(where: Partial<Row> = {}): number {
    const { text, values } = this.condition(where)
    return Number(this.store.row(`select count(*) as n from ${this.name}${text}`, ...values)?.n)
  }

  /** Adds the row or replaces the one with its key; answers the key of a numbered row. */
  put(row: Row): number {
    const fields = this.split(row)
    const names = Object.keys(fields).join(', ')
    const sql = this.puts.get(names) ?? this.putting(Object.keys(fields))
    this.puts.set(names, sql)
    return this.store.write(sql, ...Object.values(fields)).id
  }

  /** The same for a row that stands there as `known`: columns that stay as they are aren't written, nor are their indexes. */
  change(known: Row, row: Row): void {
    const [before, fields] = [this.columnsOf(known), this.split(row)]
    const names = Object.keys(fields).filter((name) => name === 'doc' || fields[name] !== before[name])
    if (names.length === 0) return
    const list = names.join()
    const sql = this.changes.get(list) ?? this.changing(names)
    this.changes.set(list, sql)
    const { changes } = this.store.write(sql, ...names.map((name) => fields[name] ?? null), ...this.key.map((name) => before[name] ?? null))
    if (changes === 0) this.put(row)
  }

  remove(where: Partial<Row>): number {
    const { text, values } = this.condition(where)
    return this.store.write(`delete from ${this.name}${text}`, ...values).changes
  }

  private putting(names: readonly string[]): string {
    const rest = names.filter((name) => !this.key.includes(name)).map((name) => `${name} = excluded.${name}`)
    return `insert into ${this.name} (${names.join(', ')}) values (${names.map(() => '?').join(', ')}) ` +
      `on conflict (${this.key.join(', ')}) do ${rest.length ? `update set ${rest.join(', ')}` : 'nothing'}`
  }

  private changing(names: readonly string[]): string {
    return `update ${this.name} set ${names.map((name) => `${name} = ?`).join(', ')} where ${this.key.map((name) => `${name} = ?`).join(' and ')}`
  }

  private condition(where: Partial<Row>): { text: string; values: Value[] } {
    const entries = Object.entries(where).map(([name, value]) => [this.column(name), toValue(value)] as const)
    const text = entries.map(([name]) => `${name} is ?`).join(' and ')
    return { text: text && ` where ${text}`, values: entries.map(([, value]) => value) }
  }

  private column(name: string): string {
    if (!this.columns.has(name) || name === 'doc') throw new Error(`${this.name} has no column ${name}`)
    return name
  }

  private split(row: Row): Record<string, Value> {
    const fields = this.columnsOf(row)
    const rest: PlainObject = {}
    for (const name in row) if (!this.columns.has(name)) rest[name] = row[name]
    if (this.columns.has('doc')) fields.doc = JSON.stringify(rest)
    else if (Object.keys(rest).length) throw new Error(`${this.name} has no column ${Object.keys(rest)[0]}`)
    return fields
  }

  private columnsOf(row: Row): Record<string, Value> {
    const fields: Record<string, Value> = {}
    for (const name in row) if (this.columns.has(name)) fields[name] = toValue(row[name])
    // A replaced row keeps nothing of the old one: an empty column is written too, except a key that numbers itself.
    for (const name of this.columns) if (!(name in fields) && name !== 'doc' && !this.key.includes(name)) fields[name] = null
    return fields
  }

  private read({ doc, ...columns }: PlainObject): Row {
    const filled = Object.fromEntries(Object.entries(columns).filter(([, value]) => value !== null))
    // What stands in the table was written as a `Row` by `put`.
    return { ...(typeof doc === 'string' ? (JSON.parse(doc) as object) : {}), ...filled } as Row
  }
}

function toValue(value: unknown): Value {
  if (value === undefined || value === null) return null
  if (typeof value === 'string' || typeof value === 'number') return value
  throw new Error(`a column can't hold a ${typeof value}`)
}
