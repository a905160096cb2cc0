/*
 * Sends a small batch of stored records through the PGN export with a fake loader, then reads the
 * resulting text back with the app's own file reader. The counts and the progress calls show how
 * each kind of record was sorted, and the round trip shows that order, header, moves, note and
 * start position survive the trip through text.
 */
import { expect, it } from 'vitest'
import { noMovesText, type StoredRecord } from '@/components/records/stored-record'
import { emptyRecordHeader } from '@/records/game-record'
import { readRecordFile } from '@/records/read-record-file'
import { RecordImportError } from '@/records/record-import-error'
import { recordToTreeNodes } from '@/records/record-tree'
import { formatPosition, startFen } from '@/rules/position'
import { exportRecordsAsPgn } from './records-as-pgn'

const move = (step: string, id: number, perid: number, index: number) => ({ step, id, perid, index })
/**
 * The second and third moves share perid 1 and index 2, so the game branches after 7747, and the
 * note hangs on the second branch.
 */
const game: StoredRecord = {
  fen: startFen,
  moves: [move('7747', 1, 0, 1), move('7062', 2, 1, 2), move('1022', 3, 1, 2)],
  notes: [{ id: 3, note: '变着' }],
  meta: { ...emptyRecordHeader(), title: '中炮', red: '甲', black: '乙', result: 1 },
  addtime: Date.UTC(2026, 4, 6, 4) / 1000,
  flip: false,
  exportBlock: '',
}
const endgame: StoredRecord = { ...game, fen: '3k5/9/9/9/9/9/9/9/4R4/4K4 w', moves: [move('4838', 1, 0, 1)], notes: [], meta: { ...game.meta, title: '杀' } }

it('writes games in their order, which are read again as they were, and counts the others', async () => {
  const records: Record<string, () => StoredRecord> = {
    slow: () => game,
    course: () => ({ ...game, exportBlock: '课程棋谱' }),
    bare() {
      throw new RecordImportError(noMovesText)
    },
    quick: () => endgame,
  }
  const progress: number[] = []
  const { text, ...counts } = await exportRecordsAsPgn(['slow', 'course', 'bare', 'lost', 'quick'], {
    async load(id) {
      // The first record arrives last on purpose: the other worker gets through the remaining four
      // meanwhile. A text joined in order of completion would begin with the endgame and fail the
      // title check below.
      if (id === 'slow') await new Promise((resolve) => setTimeout(resolve, 20))
      // "lost" has no entry, so this call throws inside the async function and the load rejects,
      // which makes it the one failed record.
      return records[id]!()
    },
    onProgress: (done) => progress.push(done),
  })
  expect(counts).toEqual({ exported: 2, blocked: 1, empty: 1, failed: 1 })
  expect(progress).toEqual([1, 2, 3, 4, 5])

  const file = readRecordFile(new TextEncoder().encode(text), 'a.pgn', { gbk: () => '' })
  if (file.kind !== 'library') throw new Error('not a library')
  expect(file.entries.map(({ title, red, date }) => [title, red, date])).toEqual([['中炮', '甲', '2026.05.06'], ['杀', '甲', '2026.05.06']])
  const [first, second] = [file.load(0), file.load(1)]
  expect(recordToTreeNodes(first).map(({ step, note }) => [step, note])).toEqual([['', ''], ['7747', ''], ['7062', ''], ['1022', '变着']])
  expect([formatPosition(second.start), second.result]).toEqual([endgame.fen, 1])
})
