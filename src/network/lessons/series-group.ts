import type { LessonRow } from './lesson-rows'

/** Lessons of one series as a single entry of a list. */
export interface SeriesGroup {
  id: number
  name: string
  /** "" for the one of the first lesson. */
  cover: string
  /** How many lessons the series has, also those that aren't here. */
  total: number
  /** How many of these the user has. */
  bought: number
  /** The share of good ratings, 0 to 1; 0: unknown. */
  score: number
  lessons: LessonRow[]
}

export type FoldedItem = { key: string; row: LessonRow } | { key: string; group: SeriesGroup }

/** Series of which there are several lessons stand together, at the place of the first one. */
export function foldSeries(rows: readonly LessonRow[]): FoldedItem[] {
  return rows.flatMap((row): FoldedItem | [] => {
    const lessons = row.seriesId > 0 ? rows.filter(({ seriesId }) => seriesId === row.seriesId) : []
    if (lessons.length < 2) return { key: `l${row.id}`, row }
    return row === lessons[0] ? { key: `s${row.seriesId}`, group: groupOf(row, lessons) } : []
  })
}

function groupOf({ seriesId, seriesName, seriesCover, seriesTotal, seriesBought, image }: LessonRow, lessons: readonly LessonRow[]): SeriesGroup {
  return {
    id: seriesId,
    name: seriesName,
    cover: seriesCover || image,
    total: Math.max(seriesTotal, lessons.length),
    bought: Math.max(seriesBought, lessons.filter(({ isbuy }) => isbuy > 0).length),
    score: 0,
    lessons: [...lessons].sort((a, b) => a.seriesOrder - b.seriesOrder || Number(a.id) - Number(b.id)),
  }
}
