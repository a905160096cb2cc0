/*
 * Checks that the memory and a real database file agree before, during and after a transaction
 * that is rolled back.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it } from 'vitest'
import { Memory } from './memory'
import { Store } from './store'

it('says what the database says, also after a transaction that failed', () => {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'memory-'))
  const store = new Store(dataDir, { 'notes 1': 'create table note (id integer primary key, text text)' }, 0)
  const notes = store.table<{ id: number; text: string }>('note')
  const memory = new Memory<number, string | undefined>(store)
  const text = (): string | undefined => memory.get(1, () => notes.get({ id: 1 })?.text)
  const write = (next: string): void => {
    notes.put({ id: 1, text: next })
    // Without this the memory would go on answering with the undefined it stored at the first
    // read.
    memory.set(1, next)
  }
  expect(text()).toBeUndefined()
  write('kept')
  expect(() => store.transaction(() => {
    write('taken back')
    expect(text()).toBe('taken back')
    throw new Error('refused')
  })).toThrow('refused')
  // The rollback has cleared the memory, so this reads the row again instead of finding the value
  // that was taken back.
  expect(text()).toBe('kept')
  store.close()
  rmSync(dataDir, { recursive: true })
})
