/*
 * Checks how lesson and chapter lists pick names, drop rows without an id and cope with data that
 * is no list.
 */
import { expect, it } from 'vitest'
import { lessonsByFenRows, normalizeChapterList } from './position-lessons'

it('names lessons and chapters by what the service sends of them', () => {
  // Id 0 counts as an id, "" doesn't. The empty title of 5 isn't replaced by its bookname, as only
  // a missing one is.
  const rows = [{ id: 0, title: ' 第一章 ' }, { id: '', title: 'x' }, null, { id: 5, title: '', bookname: 'B' }, { id: 6, bookname: 'B2' }]
  expect(normalizeChapterList(rows)).toEqual([{ id: '0', title: '第一章' }, { id: '5', title: '章节' }, { id: '6', title: 'B2' }])
  expect(lessonsByFenRows(rows).map(({ bookname }) => bookname)).toEqual(['第一章', 'B', 'B2'])
  expect(lessonsByFenRows([{ id: 7, bookname: '', title: 'x', image: ' a.png', nums: '3' }])).toMatchObject([{ bookname: '课程', images: 'a.png', nums: 3 }])
  expect([lessonsByFenRows('x'), normalizeChapterList(undefined)]).toEqual([[], []])
})
