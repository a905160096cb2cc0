/*
 * Asks the business API for teachers, the details of one and the lessons he gives, and hands them
 * on as rows for paged lists. Lists go through apiLists, which throws on a refusal, while single
 * calls look at the reply themselves. For lessons it first tries an answer already grouped by
 * series, and falls back to the plain paged list.
 */
import { numberOf, records, textOf, type FieldsOf } from '@/core/json'
import type { TeacherSeriesRow } from '@/core/protocol/lessons'
import { succeeded } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf } from '@/network/api/api-reply'
import { apiLists, asSent } from '@/network/list-page'
import type { ListPage } from '@/utils/paged-list'
import { normalizeLessonRows, normalizeTeacherRow, type LessonRow, type TeacherRow } from './lesson-rows'
import type { FoldedItem, SeriesGroup } from './series-group'

type Id = number | string

type TeacherApi = ReturnType<typeof createTeacherApi>
export type TeacherDetail = NonNullable<Awaited<ReturnType<TeacherApi['fetchTeacherDetail']>>>

/** Who teaches, and what. Without an answer each of them fails. */
export function createTeacherApi(api: Pick<ApiClient, 'callApi'>) {
  const list = apiLists(api)

  return {
    async fetchTeacherPage(page: number): Promise<ListPage<TeacherRow>> {
      const { rows, finished } = await list('teacherlist', 'getTeachers', { page }, normalizeTeacherRow, '讲师加载失败，请重试')
      // `finished` was settled before this filter, so a page that has lost rows here isn't
      // mistaken for the last one.
      return { rows: rows.filter(({ id }) => id !== ''), finished }
    },

    /** null when the service refuses. */
    async fetchTeacherDetail(id: Id) {
      const reply = await api.callApi('teacher', 'init', { id })
      if (!succeeded(reply)) return null
      const data = dataOf(reply)
      // The details name some fields differently from the list, so they are renamed for the shared
      // reader. The id asked for is put after the spread and replaces the one in the data.
      return {
        ...normalizeTeacherRow({ ...data, id, iscollect: data.isCollect, lessonCount: data.lesson_total }),
        evaluateTotal: numberOf(data.evaluate_total),
      }
    },

    /** His series, then his other lessons; page by page where the service doesn't know which belong together. */
    async fetchTeacherLessons(id: Id, page: number): Promise<ListPage<FoldedItem>> {
      // A failed call becomes null and is treated like a refusal: both lead to the plain list
      // below. Later pages skip this request, since a grouped answer is complete and has no second
      // page.
      const reply = page > 1 ? null : await api.callApi('teacher', 'getLessonGroups', { id }).catch(() => null)
      if (reply && succeeded(reply)) {
        const { series, others } = dataOf(reply)
        return { rows: [...records<TeacherSeriesRow>(series).flatMap(readGroup), ...normalizeLessonRows(others).map(asItem)], finished: true }
      }
      const { rows, finished } = await list('teacher', 'getLessonList', { id, page }, asSent, '课程加载失败，请重试')
      return { rows: normalizeLessonRows(rows).map(asItem), finished }
    },
  }
}

/**
 * The prefix keeps lesson 7 and series 7 apart in one list, with the same keys as foldSeries
 * gives.
 */
const asItem = (row: LessonRow): FoldedItem => ({ key: `l${row.id}`, row })

function readGroup(row: FieldsOf<TeacherSeriesRow>): FoldedItem[] {
  const id = numberOf(row.id)
  const lessons = normalizeLessonRows(row.lessons)
  const group: SeriesGroup = {
    id, name: textOf(row.name).trim(), cover: textOf(row.cover).trim() || (lessons[0]?.image ?? ''), total: numberOf(row.total) || lessons.length,
    bought: numberOf(row.bought), score: numberOf(row.score), lessons,
  }
  // Returns an array so that flatMap can drop a series without an id above 0.
  return id > 0 ? [{ key: `s${id}`, group }] : []
}
