import { isPlainObject, numberOf, record, records, textOf } from '@/core/json'
import { renewed } from '@/core/late'
import { errnoBadRequest } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf } from '@/network/api/api-reply'
import { randomText } from '@/utils/random-text'
import { currentUid } from '@/utils/stored'
import { accountRecord } from './account-record'

/** The wins of one of the classic endings. */
export interface EndingWins {
  wins: number
  /** Moves of the shortest win; 0 for none. */
  best: number
  /** In seconds. */
  updatetime: number
}

/** By the ending's id. */
export type EndingCatalogProgress = Readonly<Record<string, EndingWins>>

/** A win that the service hasn't confirmed; it counts an id once. */
interface PendingWin {
  id: string
  item: string
  moves: number
  fen_index: number
}

const kept = accountRecord('__velk_endingCatalogProgress__', ({ progress, pending }) => ({
  progress: normalizeCatalogProgress(progress),
  pending: records<PendingWin>(pending).map(({ id, item, moves, fen_index: index }): PendingWin =>
    ({ id: textOf(id), item: textOf(item), moves: Math.max(1, whole(moves)), fen_index: whole(index) })),
}))

function whole(value: unknown): number {
  return Math.max(0, Math.trunc(numberOf(value)))
}

/** Reads the list of the service as well as what the device has stored. */
export function normalizeCatalogProgress(input: unknown): EndingCatalogProgress {
  const rows: [id: unknown, row: unknown][] = Array.isArray(input)
    ? records(input).map((row) => [row.item_id ?? row.id, row])
    : isPlainObject(input) ? Object.entries(input) : []
  const progress: Record<string, EndingWins> = {}
  for (const [name, row] of rows) {
    const id = textOf(name).trim()
    const { wins, best_moves: bestMoves, best, updatetime } = record(row)
    if (/^[a-z0-9-]{1,32}$/.test(id)) progress[id] = { wins: whole(wins), best: whole(bestMoves ?? best), updatetime: whole(updatetime) }
  }
  return progress
}

export function readCatalogProgress(): EndingCatalogProgress {
  return kept.read().progress
}

function writeCatalogProgress(progress: EndingCatalogProgress): void {
  kept.write({ ...kept.read(), progress })
}

/** Counts a win at once, whatever becomes of its report. */
export function recordCatalogWin(progress: EndingCatalogProgress, id: string, moves: number): EndingCatalogProgress {
  const { wins, best } = progress[id] ?? { wins: 0, best: 0 }
  const needed = Math.max(1, whole(moves))
  const next = { ...progress, [id]: { wins: wins + 1, best: best > 0 ? Math.min(best, needed) : needed, updatetime: now() } }
  writeCatalogProgress(next)
  return next
}

function now(): number {
  return Math.floor(Date.now() / 1000)
}

export type EndingProgress = ReturnType<typeof createEndingProgress>

/** Brings the wins in the classic endings to the service, and back from it. */
export function createEndingProgress(api: Pick<ApiClient, 'callApiAsUser'>) {
  /** The oldest first, until one of them isn't answered. */
  const sendPending = renewed(async () => {
    for (let win = kept.read().pending[0]; win; win = kept.read().pending[0]) {
      const uid = currentUid()
      const reply = await api.callApiAsUser('chess', 'ending_catalog_pass', { ...win }).catch(() => null)
      // An account that has left finds its wins when it is back.
      if (!reply || uid !== currentUid() || (!succeeded(reply) && reply.errno !== errnoBadRequest)) return
      const { progress, pending } = kept.read()
      const left = pending.filter(({ id }) => id !== win.id)
      kept.write({ progress: withAnswer(progress, win.item, dataOf(reply), left), pending: left })
    }
  })

  return {
    /** Answers the ending's wins as the service has counted them; null while it can't be reached. */
    async reportCatalogPass(item: string, moves: number, fenIndex: number): Promise<EndingWins | null> {
      const { progress, pending } = kept.read()
      const win = { id: randomText(20), item, moves: Math.max(1, whole(moves)), fen_index: fenIndex }
      const uid = currentUid()
      kept.write({ progress, pending: [...pending, win] })
      await sendPending()
      const after = kept.read()
      const isKnown = uid === currentUid() && after.pending.every(({ id }) => id !== win.id)
      return isKnown ? (after.progress[item] ?? null) : null
    },

    async fetchCatalogProgress(): Promise<{ progress: EndingCatalogProgress; fromCache: boolean }> {
      await sendPending()
      const uid = currentUid()
      const before = JSON.stringify(kept.read())
      const isSent = kept.read().pending.length === 0
      const reply = isSent ? await api.callApiAsUser('chess', 'ending_catalog_progress', {}).catch(() => null) : null
      if (!reply || !succeeded(reply) || uid !== currentUid()) return { progress: readCatalogProgress(), fromCache: currentUid() !== '' }
      // A win that was counted meanwhile may be missing in the answer.
      if (JSON.stringify(kept.read()) === before) writeCatalogProgress(normalizeCatalogProgress(dataOf(reply).items))
      return { progress: readCatalogProgress(), fromCache: false }
    },
  }
}

/** The service's count, and what it is still to hear of. Without one the row stays as it was. */
function withAnswer(
  progress: EndingCatalogProgress, item: string, { wins, best_moves: best }: { wins?: unknown; best_moves?: unknown }, pending: readonly PendingWin[],
): EndingCatalogProgress {
  if (wins === undefined || best === undefined) return progress
  const further = pending.filter((win) => win.item === item).map(({ moves }) => moves)
  return { ...progress, [item]: { wins: whole(wins) + further.length, best: Math.min(whole(best), ...further), updatetime: now() } }
}
