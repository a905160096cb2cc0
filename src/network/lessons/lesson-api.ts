import { isPlainObject, numberOf, record, textOf } from '@/core/json'
import type { LessonAbout, LessonInit, LessonTeacher, MyLessonsInit, SectionContent } from '@/core/protocol/lessons'
import { succeeded } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf, foundData, isUndecided, neededDataOf } from '@/network/api/api-reply'
import { allRowsOf, apiLists, asSent, rowsOf } from '@/network/list-page'
import type { ListPage } from '@/utils/paged-list'
import {
  normalizeChapter, normalizeLessonRecord, normalizeLessonRows, normalizeLessonSearchInit, normalizeMyLessonFeed, normalizeMyLessonRows, normalizeSeries,
  normalizeWatchedDay,
  type LessonRow, type MyLessonRow, type MyLessonSeries, type WatchedDay,
} from './lesson-rows'

type Id = number | string

export interface LessonSearch {
  page?: number
  psize?: number
  keyword?: string
  cat?: Id
  sort?: string
  diff?: Id
  /** Ids joined by ",". */
  teacher?: Id
}

export type LessonApi = ReturnType<typeof createLessonApi>
export type LessonDetail = NonNullable<Awaited<ReturnType<LessonApi['fetchLessonDetail']>>>
export type SectionPlay = Awaited<ReturnType<LessonApi['fetchSectionPlay']>>

export interface GiftMember {
  uid: string
  nickname: string
  avatar: string
}

/** Lessons to find, to watch, and those that the user owns. Without an answer each of them fails. */
export function createLessonApi(api: Pick<ApiClient, 'callApi'>) {
  const list = apiLists(api)

  return {
    async fetchLessonSearchInit() {
      return normalizeLessonSearchInit(neededDataOf(await api.callApi('search', 'init')))
    },

    async searchLessons(search: LessonSearch): Promise<ListPage<LessonRow>> {
      const { rows, finished } = await list('search', 'getLesson', searchForm(search), asSent, '课程加载失败，请重试')
      return { rows: normalizeLessonRows(rows), finished }
    },

    /** null when the service refuses. */
    async fetchLessonDetail(id: Id) {
      const reply = await api.callApi('lesson', 'init', { id })
      return succeeded(reply) ? normalizeLessonDetail(reply.data) : null
    },

    fetchLessonCatalog: async (id: Id) => allRowsOf(await api.callApi('lesson', 'getCatalogList', { id, page: 1, isAll: 1 })).map(normalizeChapter),

    async fetchSectionPlay(id: Id, sectionid: Id, scene?: 'download') {
      const reply = await api.callApi('lesson', 'getSection', { id, sectionid, ...(scene && { scene }) })
      const data = record<SectionContent>(reply.data)
      return {
        ok: succeeded(reply),
        errno: reply.errno,
        message: reply.message,
        id: textOf(data.id),
        videourl: textOf(data.videourl).trim(),
        /** Where the user stopped, in seconds. */
        playtime: numberOf(data.playtime),
        videotime: textOf(data.videotime).trim(),
        sectiontype: numberOf(data.sectiontype),
        content: textOf(data.content),
      }
    },

    /** How far the user is in a section, also when he closes the page now. False: the service doesn't know. */
    async saveLessonProgress(lessonid: Id, sectionid: Id, seconds: number): Promise<boolean> {
      const place = { lessonid, sectionid, currentTime: Math.trunc(seconds) }
      return api.callApi('record', 'record', place, { keepalive: true }).then(succeeded, () => false)
    },

    /** How long the user has watched since the last time. False: the service may not know, and is to hear it again. */
    async reportRealPlayTime(seconds: number): Promise<boolean> {
      const realPlayTime = Math.trunc(seconds)
      if (realPlayTime <= 0) return true
      return api.callApi('record', 'realPlay', { realPlayTime }, { keepalive: true }).then((reply) => !isUndecided(reply), () => false)
    },

    /** Above 0 when the user may watch all of it; without an answer 0. */
    async fetchLessonIsBuy(id: Id): Promise<number> {
      const reply = await api.callApi('lesson', 'isBuy', { id }).catch(() => null)
      return reply ? numberOf(dataOf(reply).isBuy) : 0
    },

    /** To whom a lesson may be given. */
    async searchGiftMembers(giftUid: string): Promise<GiftMember[]> {
      const rows = allRowsOf(await api.callApi('mylesson', 'member', { giftUid }))
      return rows.map(({ uid, nickname, avatar }) => ({ uid: textOf(uid), nickname: textOf(nickname).trim(), avatar: textOf(avatar).trim() }))
    },

    /** null when there is none. */
    fetchSeries: async (id: Id) => normalizeSeries(foundData(await api.callApi('series', 'detail', { id }))),

    async fetchMyLessonInit() {
      const { record: place, studytime, buy_nums } = dataOf(await api.callApi('mylesson', 'init'))
      return { record: lastPlace(place), studytime: numberOf(studytime), buyNums: numberOf(buy_nums) }
    },

    /** What the user has bought. */
    async fetchMyNewLessons({ page = 1, teacher = '', sort = '' }: { page?: number; teacher?: Id; sort?: string }): Promise<ListPage<MyLessonRow | MyLessonSeries>> {
      const asked = { page: Math.max(1, page), withSeries: 1, ...(teacher && { teacher }), ...(sort && { sort }) } as const
      const { rows, finished } = await list('mylesson', 'newLesson', asked, asSent)
      return { rows: normalizeMyLessonFeed(rows), finished }
    },

    /** Whose lessons the user has bought, and how many of each. */
    async fetchMyTeachers() {
      return rowsOf(await api.callApi('common', 'order_teacher')).map(({ teacher_name, teacherid, count }) => ({
        name: textOf(teacher_name).trim(), id: textOf(teacherid), count: numberOf(count),
      }))
    },

    /** What the user has watched, day by day. */
    fetchWatchedDays: (page: number): Promise<ListPage<WatchedDay>> => list('history', 'getHistory', { page }, normalizeWatchedDay),

    /** What the user has watched lately. */
    async fetchRelatedLessons(page: number): Promise<ListPage<MyLessonRow>> {
      const { rows, finished } = await list('mylesson', 'relateLesson', { page }, asSent)
      return { rows: normalizeMyLessonRows(rows), finished }
    },
  }
}

function searchForm({ page = 0, psize = 0, keyword = '', cat = '', sort = '', diff = 0, teacher = '' }: LessonSearch) {
  const category = String(cat).trim()
  const teachers = String(teacher).trim()
  return {
    page: page > 0 ? page : 1,
    psize: psize > 0 ? psize : 20,
    ...(keyword.trim() && { keyword: keyword.trim() }),
    ...(category && Number(category) !== 0 && { cat }),
    ...(sort && { sort }),
    ...(numberOf(diff) > 0 && { diff: numberOf(diff) }),
    ...(teachers && teachers !== '0' && { teacher: teachers }),
  }
}

function normalizeLessonDetail(value: unknown) {
  const data = record<LessonInit>(value)
  const lesson = record<LessonAbout>(data.lesson)
  const own = record<LessonAbout>(value)
  const canDownload = textOf(data.candownload)
  return {
    /** Above 0 when the user may watch all of it. */
    isbuy: numberOf(data.isbuy),
    canEvaluate: numberOf(data.canEvaluate),
    isCollect: numberOf(data.isCollect),
    isTeacher: numberOf(data.isTeacher),
    sectionCount: numberOf(data.section_count),
    evaluateTotal: numberOf(data.evaluate_total),
    commentsTotal: numberOf(data.commentsTotal),
    chatChannel: textOf(lesson.chat_channel ?? own.chat_channel).trim(),
    chatType: numberOf(lesson.chat_type ?? own.chat_type),
    notice: textOf(data.notice).trim(),
    record: normalizeLessonRecord(data.record),
    /** As they were sent: the screens read what they show. */
    lesson,
    teacher: record<LessonTeacher>(data.teacher),
    series: normalizeSeries(data.series),
    bundles: (Array.isArray(data.bundles) ? data.bundles : []).flatMap((bundle: unknown) => normalizeSeries(bundle) ?? []),
    /** null: the service doesn't say; only false refuses. */
    canDownload: canDownload === '' ? null : numberOf(canDownload) > 0,
  }
}

function lastPlace(value: unknown) {
  const place = record<NonNullable<MyLessonsInit['record']>>(value)
  if (!isPlainObject(value) || numberOf(place.lessonid) <= 0 || numberOf(place.sectionid) <= 0) return null
  const text = (field: 'lessonid' | 'sectionid' | 'lessontitle' | 'sectiontitle') => textOf(place[field]).trim()
  return {
    lessonid: text('lessonid'), sectionid: text('sectionid'), lessontitle: text('lessontitle'), sectiontitle: text('sectiontitle'),
    playtime: numberOf(place.playtime),
  }
}
