/*
 * Resolves what a series is called: rows from the service land in a reactive map that is looked up
 * before the built-in list, so a view that has rendered a name follows when rows arrive. A usable
 * answer is applied and then stored as it came, and a stored list passes the same row checks when
 * it is applied again.
 */
import { reactive } from 'vue'
import { isPlainObject, parseJsonText, record, records, textOf } from '@/core/json'
import { endgameSeries } from '@/rules/endings/endgame-series'
import { stored } from '@/utils/stored'

interface SeriesName {
  name: string
  dynasty: string
}

/** Names that the service gives some series in place of their own. */
const seriesNameOverrides = reactive(new Map<number, SeriesName>())

const storedNames = stored('__velk_endgameSeriesNames__', {
  read: (text) => record(parseJsonText(text)).series,
  write: (series) => JSON.stringify({ series, ts: Date.now() }),
})

export function seriesDisplay(id: number): SeriesName {
  const own = endgameSeries.find((series) => series.id === id)
  const given = seriesNameOverrides.get(id)
  // Each field falls back by itself, so a given name with an empty dynasty keeps the built-in
  // dynasty.
  return { name: given?.name || (own?.name ?? ''), dynasty: given?.dynasty || (own?.dynasty ?? '') }
}

export function applySeriesNames(list: unknown): void {
  for (const row of records<SeriesName & { id: number }>(list)) {
    const id = Math.trunc(Number(row.id))
    const name = textOf(row.name).trim()
    if (name && endgameSeries.some((series) => series.id === id)) seriesNameOverrides.set(id, { name, dynasty: textOf(row.dynasty).trim() })
  }
}

/** Those of the last visit, for times without a network. */
export function applyStoredSeriesNames(): void {
  applySeriesNames(storedNames.read())
}

export function keepSeriesNames(list: unknown): void {
  // An answer without a single row must not overwrite the stored names.
  if (!Array.isArray(list) || !list.some(isPlainObject)) return
  applySeriesNames(list)
  storedNames.write(list)
}
