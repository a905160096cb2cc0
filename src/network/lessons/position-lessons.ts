import { numberOf, records, textOf } from '@/core/json'

export interface PositionLesson {
  id: string
  cid: string
  bookname: string
  /** The category that it belongs to. */
  ctitle: string
  images: string
  teacher: string
  /** How many of its chapters fit. */
  nums: number
}

export interface PositionChapter {
  id: string
  title: string
}

/** Lessons that were found by a position or an opening. */
export function lessonsByFenRows(list: unknown): PositionLesson[] {
  return identified(list).map(({ id, cid, bookname, title, ctitle, images, image, teacher, nums }) => ({
    id: textOf(id),
    cid: textOf(cid),
    bookname: textOf(bookname ?? title).trim() || '课程',
    ctitle: textOf(ctitle).trim(),
    images: textOf(images ?? image).trim(),
    teacher: textOf(teacher).trim(),
    nums: numberOf(nums),
  }))
}

export function normalizeChapterList(list: unknown): PositionChapter[] {
  return identified(list).map(({ id, title, bookname }) => ({ id: textOf(id), title: textOf(title ?? bookname).trim() || '章节' }))
}

function identified(list: unknown) {
  return records(list).filter(({ id }) => textOf(id) !== '')
}
