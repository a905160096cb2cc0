/*
 * Words a player's strength, with a dash where there is no value, and explains that few games make
 * it a rough guide.
 */
import { queueModal } from '@/utils/modal-queue'
import { formatStatNumber } from '@/utils/stat-number'

/** Fewer games say little of a player's strength. */
export const enoughGames = 100

export function strengthText(value: number): string {
  return formatStatNumber(value, { decimals: 2, empty: '—' })
}

export function explainFewGames(): void {
  void queueModal({ title: '提示', content: '参与统计的棋谱数量过少，棋力值仅供参考', showCancel: false, confirmText: '知道了' })
}
