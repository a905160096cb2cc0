import { isPlainObject, numberOf, record, textOf } from '@/core/json'
import { errnoListEnd } from '@/core/protocol/errno'
import type { LessonAbout, LessonInit, LessonTeacher, MyLessonsInit, SectionContent } from '@/core/protocol/lessons'
import { succeeded } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf, isListFinished, isUndecided } from '@/network/api/api-reply'
import { pageUntilRefusal, rowsOf } from '@/network/list-page'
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
  return {
    async fetchLessonSearchInit() {
      return normalizeLessonSearchInit(dataOf(await api.callApi('search', 'init')))
    },

    /** Only the service knows the end of the list: a short page isn't it. */
    async searchLessons(search: LessonSearch): Promise<ListPage<LessonRow>> {
      const reply = await api.callApi('search', 'getLesson', searchForm(search))
      if (reply.errno === errnoListEnd) return { rows: [], finished: true }
      if (!succeeded(reply)) throw new Error(reply.message || '课程加载失败，请重试')
      return { rows: normalizeLessonRows(reply.data), finished: false }
    },

    /** null when the service refuses. */
    async fetchLessonDetail(id: Id) {
      const reply = await api.callApi('lesson', 'init', { id })
      return succeeded(reply) ? normalizeLessonDetail(reply.data) : null
    },

    async fetchLessonCatalog(id: Id, { page = 1, whole = false } = {}) {
      const reply = await api.callApi('lesson', 'getCatalogList', { id, page, ...(whole && { isAll: 1 }) })
      return { nodes: rowsOf(reply).map(normalizeChapter), finished: isListFinished(reply), errno: reply.errno, message: reply.message }
    },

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
      const rows = rowsOf(await api.callApi('mylesson', 'member', { giftUid }))
      return rows.map(({ uid, nickname, avatar }) => ({ uid: textOf(uid), nickname: textOf(nickname).trim(), avatar: textOf(avatar).trim() }))
    },

    async fetchSeries(id: Id) {
      const reply = await api.callApi('series', 'detail', { id })
      return succeeded(reply) ? normalizeSeries(reply.data) : null
    },

    async fetchMyLessonInit() {
      const { record: place, studytime, buy_nums } = dataOf(await api.callApi('mylesson', 'init'))
      return { record: lastPlace(place), studytime: numberOf(studytime), buyNums: numberOf(buy_nums) }
    },

    /** What the user has bought: an empty page isn't the end of it. */
    async fetchMyNewLessons({ page = 1, teacher = '', sort = '' }: { page?: number; teacher?: Id; sort?: string }): Promise<ListPage<MyLessonRow | MyLessonSeries>> {
      const reply = await api.callApi('mylesson', 'newLesson', {
        page: Math.max(1, page), withSeries: 1, ...(teacher && { teacher }), ...(sort && { sort }),
      })
      return { rows: succeeded(reply) ? normalizeMyLessonFeed(reply.data) : [], finished: isListFinished(reply) }
    },

    /** Whose lessons the user has bought, and how many of each. */
    async fetchMyTeachers() {
      return rowsOf(await api.callApi('common', 'order_teacher')).map(({ teacher_name, teacherid, count }) => ({
        name: textOf(teacher_name).trim(), id: textOf(teacherid), count: numberOf(count),
      }))
    },

    /** What the user has watched, day by day. */
    async fetchWatchedDays(page: number): Promise<ListPage<WatchedDay>> {
      return pageUntilRefusal(await api.callApi('history', 'getHistory', { page }), normalizeWatchedDay)
    },

    /** What the user has watched lately. */
    async fetchRelatedLessons(page: number): Promise<ListPage<MyLessonRow>> {
      const reply = await api.callApi('mylesson', 'relateLesson', { page })
      return { rows: succeeded(reply) ? normalizeMyLessonRows(reply.data) : [], finished: isListFinished(reply) }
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
