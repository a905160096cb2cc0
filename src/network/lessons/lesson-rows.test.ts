import { expect, it } from 'vitest'
import { createLessonApi } from './lesson-api'
import { normalizeLessonRow, normalizeLessonSearchInit, normalizeMyLessonFeed, normalizeSection, normalizeSeries, normalizeSeriesBundle } from './lesson-rows'

it('reads lessons and series as services send them', () => {
  // Below 1 a price counts as free, and so does a missing one.
  expect([0.99, '1.00', undefined].map((price) => normalizeLessonRow({ price }).isFree)).toEqual([true, false, true])
  // An empty `images` still wins over `image`; only null gives way to it.
  expect(normalizeLessonRow({ images: '', image: 'a.png' }).image).toBe('')
  expect(normalizeLessonRow({ images: null, image: 'a.png' }).image).toBe('a.png')
  expect(normalizeLessonSearchInit({ keywordList: [{ value: ' 中炮 ' }, '马', '', null] }).hotKeywords).toEqual(['中炮', '马'])
  expect(['0', 'x', undefined].map((id) => normalizeSeries({ id }))).toEqual([null, null, null])
  // An unknown kind falls back to 1, and a total of 0 to the number of lessons with an id, here
  // one of two.
  expect(normalizeSeries({ id: '3', kind: 3, total: 0, lessons: [{ id: 1 }, { id: '' }], teachers: [{ teacher: ' ' }, { teacher: ' 王 ' }] })).toMatchObject({
    id: 3, kind: 1, total: 1, teachers: [{ teacher: '王' }],
  })
  expect(normalizeSeriesBundle({ price: 59.9 })).toMatchObject({ fullPrice: 59.9, deduction: 0 })
  // Needs rounding: plain subtraction gives 40.00000000000001.
  expect(normalizeSeriesBundle({ price: 59.9, full_price: 99.9 }).deduction).toBe(40)
  expect(normalizeSection({ id: 5, qpzj: 'x' })).toMatchObject({ id: 5, qpzj: [], tid: 0 })
})

it('keeps purchases apart, and drops what names no lesson', () => {
  const series = { type: 'series', seriesid: 4, lessons: [{ id: 7, images: 'c.png' }] }
  // The order id is part of the row's id, so one series bought twice stays two rows.
  const feed = normalizeMyLessonFeed([{ ...series, orderid: 1 }, { ...series, orderid: 2 }, { ...series, seriesid: 0 }, { id: 9, validity: '0' }, {}])
  expect(feed).toMatchObject([{ id: 'series-4-1', cover: 'c.png', total: 1 }, { id: 'series-4-2' }, { lessonid: 9, validity: '' }])
})

it('asks for lessons with what narrows them down', async () => {
  const asked: unknown[] = []
  const api = createLessonApi({ callApi: (async (...request: unknown[]) => (asked.push(request[2]), { errno: 0, message: '', data: [{ id: 1 }] })) as never })
  expect(await api.searchLessons({ page: -1, psize: 0, keyword: ' ', cat: '0', sort: 'all', diff: '0', teacher: '0' })).toMatchObject({ rows: [{ id: 1 }] })
  await api.searchLessons({ page: 2, cat: '8', diff: '3', teacher: '3,7' })
  // Zeros and blanks are left out, not sent; `diff` turns into a number while `cat` stays as
  // given.
  expect(asked).toEqual([{ page: 1, psize: 20, sort: 'all' }, { page: 2, psize: 20, cat: '8', diff: 3, teacher: '3,7' }])
})
