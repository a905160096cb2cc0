import type { GameRecord } from '@/records/game-record'
import { readPgnText } from '@/records/pgn-reader'
import { recordToTreeNodes } from '@/records/record-tree'
import { formatPosition, startFen } from '@/rules/position'
import { serializeTreeMoves, serializeTreeNotes } from '@/rules/tree/save-payload'
import { readTree, type SavedTree } from '../../records/saved-tree'
import type { SectionSource } from './source'

/** The moves of a section with their words and variations. */
export function readLine({ position = startFen, line }: Pick<SectionSource, 'position' | 'line'>): GameRecord {
  const file = readPgnText(`[FEN "${position}"]\n${line}`, '')
  if (file.kind !== 'single') throw new Error('a section has one line')
  return file.record
}

/** The same as a game record that learners click through. */
export function sectionRecord(section: SectionSource): SavedTree {
  const record = readLine(section)
  const nodes = recordToTreeNodes(record)
  return readTree(formatPosition(record.start), serializeTreeMoves(nodes), serializeTreeNotes(nodes))
}
