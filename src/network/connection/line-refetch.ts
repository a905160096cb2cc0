import type { Clock } from '@/core/clock'
import { joined, withLimit } from '@/core/late'
import { userLineFirst, type Line } from './server-lines'
import { storeChosenLines } from './stored-config'

const answerMs = 1200
const restMs = 3000

interface LineFetchOptions {
  clock: Clock
  fetchWsLines(): Promise<Line[]>
  getUid(): number | null
}

/** Fetches the lines and stores them, the user's own first. */
export async function fetchAndStoreLines({ fetchWsLines, getUid }: Omit<LineFetchOptions, 'clock'>): Promise<Line[]> {
  const lines = userLineFirst(await fetchWsLines(), getUid())
  storeChosenLines(lines)
  return lines
}

/** For a dial without a line: whether there is one now. A slow fetch still stores what it gets. */
export function createLineRefetch(options: LineFetchOptions): () => Promise<boolean> {
  const { clock } = options
  let failedAt = -Infinity

  const run = joined(async () => {
    const late = () => new Error('the lines are late')
    const lines = await withLimit(fetchAndStoreLines(options), answerMs, clock, late).catch(() => [])
    if (lines.length === 0) failedAt = clock.now()
    return lines.length > 0
  })

  return async () => clock.now() - failedAt >= restMs && run()
}
