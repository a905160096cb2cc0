/*
 * Loads saved records by id, turns each into PGN text and joins the texts in the order of the ids.
 * A few workers share one queue, and every record ends in exactly one of four counts, so a record
 * that can't be loaded or converted doesn't stop the rest.
 */
import { noMovesText, type StoredRecord } from '@/components/records/stored-record'
import { buildRecordExport, formatPgnDate } from '@/records/record-export'
import { RecordImportError } from '@/records/record-import-error'
import { readSavedTree } from '@/rules/tree/build-tree'
import { MoveTreeController } from '@/rules/tree/move-tree-controller'

interface Options {
  load(id: string): Promise<StoredRecord>
  onProgress?(done: number, total: number): void
  concurrency?: number
  now?: Date
}

export interface PgnExport {
  text: string
  exported: number
  /** May not leave the app. */
  blocked: number
  /** Without a move. */
  empty: number
  failed: number
}

/** One text of many records, in their order. */
export async function exportRecordsAsPgn(ids: readonly string[], { load, onProgress, concurrency = 2, now = new Date() }: Options): Promise<PgnExport> {
  // One slot per id, filled by index, keeps the order independent of which load finishes first.
  // Slots of records that weren't exported stay empty and are dropped before joining.
  const texts = ids.map(() => '')
  const counts = { exported: 0, blocked: 0, empty: 0, failed: 0 }
  const waiting = [...ids.entries()]
  let done = 0

  async function convert(index: number, id: string): Promise<keyof typeof counts> {
    try {
      const stored = await load(id)
      if (stored.exportBlock) return 'blocked'
      texts[index] = recordToPgnText(stored, now)
      return 'exported'
    } catch (error) {
      // Only the error with this very message counts as empty; any other import error is a
      // failure.
      return error instanceof RecordImportError && error.message === noMovesText ? 'empty' : 'failed'
    }
  }

  async function work(): Promise<void> {
    for (let next = waiting.shift(); next; next = waiting.shift()) {
      // The count is read after the await, so two workers can't overwrite each other's increment.
      counts[await convert(...next)]++
      onProgress?.(++done, ids.length)
    }
  }

  await Promise.all(Array.from({ length: concurrency }, work))
  return { ...counts, text: texts.filter(Boolean).join('\r\n') }
}

function recordToPgnText({ meta, addtime, ...saved }: StoredRecord, now: Date): string {
  const tree = new MoveTreeController()
  tree.loadTree(readSavedTree(saved))
  // addtime is in seconds while Date takes milliseconds; an addtime of 0 gives an empty date
  // rather than one in 1970.
  const date = addtime ? formatPgnDate(new Date(addtime * 1000)) : ''
  return buildRecordExport({ ...tree.exportSource(), meta: { ...meta, date } }, now).text
}
