/*
 * Reads a library that holds many games in one file. It walks the index and adds up block sizes to
 * find where each game lies, reading just the headers; load parses a single game's moves when
 * asked. The bytes stay in use by load and mustn't be changed while the library is open.
 */
import { cbrHasBothGenerals, isCbrRecord, readCbrHeader, readCbrRecord } from './cbr'
import type { LibraryEntry, RecordLibrary } from './game-record'
import { readInt32LE, readLatin1, readUtf16LE } from './record-bytes'
import { RecordImportError } from './record-import-error'

const cblMagic = 'CCBridgeLibrary'
const cblIndexOffset = 66624
const indexEntrySize = 276
const cblBlockSize = 4096

export function isCblLibrary(bytes: Uint8Array): boolean {
  return readLatin1(bytes, 0, cblMagic.length) === cblMagic
}

export function readCblLibrary(bytes: Uint8Array, fallbackName: string): RecordLibrary {
  if (!isCblLibrary(bytes)) throw new RecordImportError('不是有效的象棋桥棋谱库')
  const count = readInt32LE(bytes, 60)
  // Negative for a file that ends before the index, so the next check refuses that too.
  const capacity = Math.floor((bytes.length - cblIndexOffset) / indexEntrySize)
  if (count <= 0 || count > capacity) throw new RecordImportError('象棋桥棋谱库索引已损坏')

  const entries: LibraryEntry[] = []
  const spans: { offset: number; end: number }[] = []
  // Games follow the index directly: with 10 entries the first is at 66624 + 2760 = 69384.
  let offset = cblIndexOffset + indexEntrySize * count
  for (let i = 0; i < count; i += 1) {
    const entry = cblIndexOffset + indexEntrySize * i
    const flags = readInt32LE(bytes, entry)
    // An entry with no flags takes up no blocks, so the offset stays.
    if (flags === 0) continue
    const storedBlocks = readInt32LE(bytes, entry + 8)
    const length = readInt32LE(bytes, entry + 12)
    // Without a stored block count it follows from the length: 5000 bytes take 2 blocks, and 0
    // still takes 1.
    const blocks = storedBlocks > 0 ? storedBlocks : Math.ceil(Math.max(1, length) / cblBlockSize)
    const size = blocks * cblBlockSize
    if (flags & 0x01 && isCbrRecord(bytes, offset) && cbrHasBothGenerals(bytes, offset)) {
      const header = readCbrHeader(bytes, offset)
      const title = header.title || readUtf16LE(bytes, entry + 100, 128, true).trim()
      // The index counts readable games, not index entries, and must match the position in spans.
      entries.push({ ...header, title, index: entries.length })
      spans.push({ offset, end: Math.min(bytes.length, offset + (length > 0 ? length : size)) })
    }
    // Also needed for games that were skipped, or each later one would be looked for in the wrong
    // place.
    offset += size
  }
  if (!entries.length) throw new RecordImportError('棋谱库里没有可读取的棋局')

  return {
    kind: 'library',
    format: 'cbl',
    name: readUtf16LE(bytes, 64, 512, true).trim() || fallbackName,
    entries,
    load(index) {
      const span = spans[index]
      if (!span) throw new RecordImportError('棋局不存在')
      return readCbrRecord(bytes, span.offset, span.end, 'cbl')
    },
  }
}
