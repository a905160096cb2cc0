import { navigatePage } from '@/utils/navigation'

type Id = number | string

/** A section that shall play, or a chapter that shall be open. */
interface Place {
  sid?: Id
  cid?: Id
}

export function lessonPage(id: Id, { sid = '', cid = '' }: Place = {}): string {
  const fields = Object.entries({ id, sid, cid }).filter(([, value]) => value !== '')
  return `/pages/lesson/detail?${fields.map(([name, value]) => `${name}=${encodeURIComponent(value)}`).join('&')}`
}

export function openLesson(id: Id, place?: Place): void {
  void navigatePage(lessonPage(id, place), '无法打开课程')
}
