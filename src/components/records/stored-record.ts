/*
 * Fetches one record by its id and reshapes the loosely typed reply into what a move tree is built
 * from. The line is awaited first, then the reply is checked step by step: refused, without a
 * record, without moves. Each of these throws a RecordImportError with a text for the user, so a
 * StoredRecord that comes back has moves.
 */
import { isPlainObject, numberOf, positive, record, textOf } from '@/core/json'
import type { ChessData } from '@/core/protocol/records'
import { succeeded } from '@/core/protocol/result'
import { exportBlockReason } from '@/records/export-block'
import { emptyRecordHeader, recordResultOf, type RecordHeader } from '@/records/game-record'
import { RecordImportError } from '@/records/record-import-error'
import { currentUid } from '@/utils/stored'
import { ensureSocketConnected, recordService } from '@/wiring'

export const noMovesText = '该棋谱没有着法'

export interface StoredRecord {
  fen: string
  /**
   * Passed on as the service sent them, a list or a text; loading checks that they aren't empty,
   * not that they can be played.
   */
  moves: unknown
  notes: unknown
  meta: RecordHeader
  /** Unix seconds, 0 when nobody knows. */
  addtime: number
  /** The user had black. */
  flip: boolean
  /** Why it may not leave the app, "" when it may. */
  exportBlock: string
}

/** A record that the service keeps, for a move tree. */
export async function loadStoredRecord(chessid: string): Promise<StoredRecord> {
  await ensureSocketConnected()
  const reply = await recordService.getAnalyse({ chessid })
  if (!succeeded(reply)) throw new RecordImportError(reply.message || '棋谱加载失败')
  const { chessdata, title, canEdit } = record<{ chessdata: unknown; title: unknown; canEdit: unknown }>(reply.data)
  if (!isPlainObject(chessdata)) throw new RecordImportError('棋谱不存在或已删除')
  const data = record<ChessData>(chessdata)
  const isEmpty = Array.isArray(data.moves) ? !data.moves.length : !textOf(data.moves).trim()
  if (isEmpty) throw new RecordImportError(noMovesText)
  // May be "", which must not match a record without player ids. Whoever had both sides sees the
  // board from red.
  const uid = currentUid()
  return {
    fen: textOf(data.fen),
    moves: data.moves,
    notes: data.notes,
    meta: {
      ...emptyRecordHeader(),
      title: textOf(title || data.title).trim(),
      red: textOf(data.redname).trim(),
      black: textOf(data.blackname).trim(),
      result: recordResultOf(numberOf(data.result)),
    },
    addtime: positive(data.addtime),
    flip: uid !== '' && textOf(data.blackuid) === uid && textOf(data.reduid) !== uid,
    exportBlock: exportBlockReason(data, numberOf(canEdit) === 1),
  }
}
