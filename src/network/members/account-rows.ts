/*
 * Turns the raw rows of the user's own lists into objects with fixed field types, one pure
 * function per kind of row. Texts go through textOf and counts through numberOf, so views needn't
 * check what the server sent.
 */
import { numberOf, textOf, type FieldsOf, type PlainObject } from '@/core/json'
import type { ScoreRecord } from '@/core/protocol/ranks'
import type { FeedbackRecord, ReportRecord } from '@/core/protocol/reports'

export function normalizeScoreRecord(row: FieldsOf<ScoreRecord>) {
  return { reason: textOf(row.reason).trim(), addtime: textOf(row.addtime).trim(), num: numberOf(row.num) }
}

export function normalizeCollectRow(row: PlainObject) {
  // chessid steps in only when id is null or undefined; an empty id is kept.
  return { id: textOf(row.id ?? row.chessid), raw: row }
}

export function normalizeFeedbackRow(row: FieldsOf<FeedbackRecord>) {
  return { content: textOf(row.content).trim(), addtime: textOf(row.addtime).trim(), reply: textOf(row.reply) }
}

export function normalizeReportRecord(row: FieldsOf<ReportRecord>) {
  // Typed by keyof ReportRecord, so a misspelt field fails to compile.
  const trimmed = (field: keyof ReportRecord) => textOf(row[field]).trim()
  return {
    id: textOf(row.id),
    nickname: trimmed('nickname'),
    addtime: trimmed('addtime'),
    status: numberOf(row.status),
    category: trimmed('category'),
    content: trimmed('content'),
    remark: trimmed('remark'),
    managetime: trimmed('managetime'),
    raw: row,
  }
}
