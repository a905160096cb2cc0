/*
 * Checks how foldSeries groups, places, orders and counts the lessons of a series.
 */
import { expect, it } from 'vitest'
import { normalizeLessonRow } from './lesson-rows'
import { foldSeries } from './series-group'

const lesson = (id: number, seriesid = 0, series_order = 0, more = {}) => (
  normalizeLessonRow({ id, seriesid, series_order, series_name: '中炮', series_total: 2, images: `/${id}.png`, ...more })
)

it('folds the lessons of a series at the place of the first one, in their own order', () => {
  // Series 9 has one lesson here, so it stays a plain row. Lessons 2 and 10 share order 3 and are
  // sorted by id as numbers; as text, 10 would come first.
  const rows = [lesson(1), lesson(2, 7, 3, { isbuy: 2 }), lesson(3, 9), lesson(4, 7, 1), lesson(5), lesson(10, 7, 3)]
  const items = foldSeries(rows)
  expect(items.map(({ key }) => key)).toEqual(['l1', 's7', 'l3', 'l5'])
  expect(items[1]).toMatchObject({ group: { id: 7, name: '中炮', cover: '/2.png', total: 3, bought: 1, lessons: [{ id: 4 }, { id: 2 }, { id: 10 }] } })
  // The cover and count that were sent win over the first picture and the 0 counted.
  expect(foldSeries([1, 2].map((id) => lesson(id, 7, id, { series_cover: '/7.png', series_bought: 3 })))).toMatchObject([{ group: { cover: '/7.png', bought: 3 } }])
})
