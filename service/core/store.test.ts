/*
 * Runs the store on real files in a temporary folder: rows and schema steps, the emptying of the
 * log, and damaged files. Each test closes its store before the next opens one, because an open
 * store locks the file.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, expect, it } from 'vitest'
import { Store } from './store'

/**
 * Only the first three have columns; title and tags are kept as JSON in doc, and so can't be
 * searched for.
 */
interface Row {
  id?: number
  uid: number
  at?: number
  title?: string
  tags?: string[]
}

const dataDir = mkdtempSync(path.join(tmpdir(), 'store-'))
// The folder itself goes too; the next store makes it again.
afterEach(() => rmSync(dataDir, { recursive: true, force: true }))
const first = { 'notes 1': 'create table note (id integer primary key, uid integer not null, at integer, doc text not null)' }

it('keeps rows with and without columns of their own, through new versions', () => {
  const store = new Store(dataDir, first, 0)
  const notes = store.table<Row>('note')
  const id = notes.put({ uid: 1, at: 5, title: "'; drop table note" })
  notes.put({ uid: 1, at: 9 })
  // Replaces the whole row: at is written as null and title leaves doc, so neither comes back.
  notes.put({ id, uid: 1, tags: ['a'] })
  expect(notes.get({ id })).toEqual({ id, uid: 1, tags: ['a'] })
  expect(notes.find({ uid: 1 }, { order: 'id desc', limit: 1 })).toEqual([{ id: id + 1, uid: 1, at: 9 }])
  notes.change({ id, uid: 1, tags: ['a'] }, { id, uid: 1, at: 7, title: 'b' })
  expect(notes.get({ id })).toEqual({ id, uid: 1, at: 7, title: 'b' })
  // A field missing from the new row empties its column, and reading leaves out empty columns.
  notes.change({ id, uid: 1, at: 7 }, { id, uid: 1, tags: ['a'] })
  expect(notes.get({ id })).toEqual({ id, uid: 1, tags: ['a'] })
  expect(() => notes.find({ title: 'x' })).toThrow('no column title')
  expect(() => new Store(dataDir, first, 0)).toThrow('Another service')
  store.close()

  // The first step is already recorded in the file, so only the second one runs.
  const later = new Store(dataDir, { ...first, 'notes 2': 'create index note_at on note (at)' }, 0)
  expect(later.table<Row>('note').count({ uid: 1 })).toBe(2)
  expect(later.table<Row>('note').remove({ uid: 1 })).toBe(2)
  later.close()
  // The file records a step that this list doesn't have, so opening it is refused.
  expect(() => new Store(dataDir, first, 0)).toThrow('newer version')
})

it('puts long texts into the file a few at a time, so that nobody waits long', async () => {
  const store = new Store(dataDir, first, 0)
  for (let uid = 0; uid < 3; uid++) store.table<Row>('note').put({ uid, title: 'x'.repeat(1_000_000) })
  // The third text brings the log past 2,000,000 characters. It is emptied asynchronously, so the
  // size has to be polled.
  await expect.poll(() => statSync(path.join(dataDir, 'service.db')).size).toBeGreaterThan(2_000_000)
  store.close()
})

it('names a damaged file, and what to do', () => {
  const store = new Store(dataDir, first, 0)
  for (let uid = 0; uid < 1000; uid++) store.table<Row>('note').put({ uid, title: 'x'.repeat(100) })
  store.close()
  const file = path.join(dataDir, 'service.db')
  const data = readFileSync(file)
  // The start of the file stays whole, so the store still opens and the damage shows only when the
  // rows are read.
  writeFileSync(file, data.fill(0x55, 5 * 4096))
  const damaged = new Store(dataDir, first, 0)
  expect(() => damaged.table<Row>('note').find()).toThrow(`${file} is damaged`)
  damaged.close()
  // Now the header is gone as well, so opening already fails.
  writeFileSync(file, 'x'.repeat(10_000))
  expect(() => new Store(dataDir, first, 0)).toThrow(`${file} is no database`)
})
