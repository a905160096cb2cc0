import { navigatePage } from '@/utils/navigation'

type Id = number | string

/** A section that shall play, or a chapter that shall be open, with a section in it that shall be in sight. */
interface Place {
  sid?: Id
  cid?: Id
  row?: Id
}

export function lessonPage(id: Id, { sid = '', cid = '', row = '' }: Place = {}): string {
  const fields = Object.entries({ id, sid, cid, row }).filter(([, value]) => value !== '')
  return `/pages/lesson/detail?${fields.map(([name, value]) => `${name}=${encodeURIComponent(value)}`).join('&')}`
}

export function openLesson(id: Id, place?: Place): void {
  void navigatePage(lessonPage(id, place), '无法打开课程')
}
