/*
 * Words the wins in one ending as a status line, and counts the catalog's endings with at least
 * one win; progress under ids outside the catalog is ignored.
 */
import { endingCatalog } from '@/rules/endings/catalog'
import type { EndingCatalogProgress, EndingWins } from './ending-progress'

export function catalogStatusText(row: EndingWins | undefined): string {
  if (!row || row.wins <= 0) return '未练'
  return row.best > 0 ? `已胜 ${row.wins} 次 · 最少 ${row.best} 回合` : `已胜 ${row.wins} 次`
}

export function countPracticedEndings(progress: EndingCatalogProgress): { practiced: number; total: number } {
  return { practiced: endingCatalog.filter(({ id }) => (progress[id]?.wins ?? 0) > 0).length, total: endingCatalog.length }
}
