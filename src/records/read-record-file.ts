/*
 * Turns the bytes of a file into a single record or a library. The binary formats are tried first,
 * by content alone; then the name is checked, and after that the bytes are decoded and tried as
 * CBF and PGN. What fits nowhere ends in a RecordImportError.
 */
import { isCbfText, readCbfRecord } from './cbf'
import { isCblLibrary, readCblLibrary } from './cbl'
import { isCbrRecord, readCbrRecord } from './cbr'
import type { RecordFile } from './game-record'
import { looksLikePgn, readPgnText } from './pgn-reader'
import { RecordImportError } from './record-import-error'
import { fileExtensionOf, isAcceptedRecordName, recordBaseName, unsupportedFormatMessage } from './record-name'
import { decodeRecordText, type RecordDecoders } from './record-text'
import { isXqfFile, readXqfRecord } from './xqf'

/** Tells the format by its content where it can, by the name where it must. */
export function readRecordFile(bytes: Uint8Array, name: string, decoders: RecordDecoders): RecordFile {
  if (bytes.length < 8) throw new RecordImportError('文件为空或已损坏')
  if (isCbrRecord(bytes)) return { kind: 'single', record: readCbrRecord(bytes) }
  if (isCblLibrary(bytes)) return readCblLibrary(bytes, recordBaseName(name))
  if (isXqfFile(bytes)) return { kind: 'single', record: readXqfRecord(bytes, decoders) }

  const extension = fileExtensionOf(name)
  // These formats would have returned above if the content matched, so name and bytes disagree
  // here.
  if (['cbr', 'cbl', 'xqf'].includes(extension)) throw new RecordImportError('文件内容与扩展名不符，或文件已损坏')
  if (!isAcceptedRecordName(name)) throw new RecordImportError(unsupportedFormatMessage)
  const text = decodeRecordText(bytes, decoders)
  if (isCbfText(text)) return { kind: 'single', record: readCbfRecord(text) }
  // A .pgn name is enough to get to the PGN reader, which throws by itself when it finds no game;
  // under other names the text has to look like PGN.
  if (extension === 'pgn' || looksLikePgn(text)) return readPgnText(text, recordBaseName(name))
  throw new RecordImportError(unsupportedFormatMessage)
}
