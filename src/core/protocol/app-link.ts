import { record, textOf } from '../json'

/** Where something leads that the service shows. */
export interface AppLink {
  /** "window" names a page of the app, anything else a web page. */
  type: string
  path: string
  params?: { id?: number }
}

const lessonPath = 'lesson/lesson_detail'

export function lessonLink(id: number): AppLink {
  return { type: 'window', path: lessonPath, params: { id } }
}

/** The id of the lesson that it leads to; "" when it leads elsewhere. */
export function lessonOfLink(link: unknown): string {
  const { type, path, params } = record<AppLink>(link)
  return type === 'window' && path === lessonPath ? textOf(record<{ id: number }>(params).id).trim() : ''
}
