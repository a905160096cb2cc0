import { originOfSource } from '@/core/protocol/records'

/** Why a stored record may not be exported, "" when it may. */
export function exportBlockReason(
  record: { source?: unknown; onlinesource?: unknown } | null | undefined, canEdit: boolean,
): string {
  if (Number(record?.onlinesource) === originOfSource.practice) return '练习存档的棋谱不支持导出'
  return Number(record?.source) === 1 && !canEdit ? '课程棋谱和他人创建的棋谱不支持导出' : ''
}
