/*
 * Turns what the service sends about lessons, series, teachers and catalogs into rows with fixed
 * names and plain values. The exported readers take rows with unchecked fields, or unknown data
 * that they narrow first, and leave shared groups of fields to the helpers priceOf, teacherOf,
 * termOf and coverOf. Larger readers build on smaller ones: a series reads its lessons, teachers
 * and bundle, and the feed of bought things sends each row to the lesson or the series reader.
 * Nothing is stored between calls. What lacks a usable id is dropped from lesson lists or answered
 * with null for a series.
 */
import { isPlainObject, numberOf, record, records, textOf, type FieldsOf } from '@/core/json'
import type {
  BundleRow, CategoryRow, ChapterRow, LessonChoices, LessonPlace, LessonRow as SentLesson, MyLessonRow as SentMyLesson, MySeriesRow as SentMySeries,
  SectionRow, SeriesLessonRow, SeriesRow, TeacherCard, TeacherRow as SentTeacher, WatchedDay as SentWatchedDay, WatchedSection,
} from '@/core/protocol/lessons'

/**
 * An id keeps the type in which it came, so 7 and "7" may both turn up and aren't equal under ===.
 */
type Id = number | string

/** Some services call the cover so. */
interface OldCover {
  image: unknown
}

/**
 * Derived from the reader, as are most row types here: a field added to the returned object is at
 * once part of the type, and one removed breaks its users at compile time.
 */
export type LessonRow = ReturnType<typeof normalizeLessonRow>

/**
 * Doesn't check the id itself; normalizeLessonRows drops rows whose id came out as "". The two
 * spreads add price, marketprice and isFree, and then teacher, appellation and teacherphoto, so
 * those names must not be used again for other fields further down.
 */
export function normalizeLessonRow(row: FieldsOf<SentLesson & OldCover>) {
  return {
    id: sentId(row.id),
    bookname: trimmed(row.bookname),
    image: coverOf(row),
    ...priceOf(row),
    ...teacherOf(row),
    /** The share of good ratings, 0 to 1. */
    score: numberOf(row.score),
    totalson: numberOf(row.totalson),
    buyCount: numberOf(row.virtual_buynum),
    selfEmployed: numberOf(row.self_employed),
    /** 0: in no series. */
    seriesId: numberOf(row.seriesid),
    seriesName: trimmed(row.series_name),
    seriesCover: trimmed(row.series_cover),
    seriesTotal: numberOf(row.series_total),
    seriesBought: numberOf(row.series_bought),
    seriesOrder: numberOf(row.series_order),
    /** 1 when the user owns it. */
    isbuy: numberOf(row.isbuy),
    /** The section by which a search has found it. */
    found: isPlainObject(row.found) ? sectionPlaceOf(row.found) : null,
  }
}

function sectionPlaceOf({ cid, id, title }: FieldsOf<SentLesson['found']>) {
  return { cid: sentId(cid), id: sentId(id), title: trimmed(title) }
}

/**
 * Rows are read first and filtered after, because only sentId settles whether an id is "". The
 * numeric id 0 passes this filter. As map() also hands over the index, a second parameter of
 * normalizeLessonRow would receive it.
 */
export function normalizeLessonRows(list: unknown): LessonRow[] {
  return records<SentLesson>(list).map(normalizeLessonRow).filter(({ id }) => id !== '')
}

/** What a lesson list can be narrowed down by. */
export type LessonSearchInit = ReturnType<typeof normalizeLessonSearchInit>

/**
 * Applied after empty keywords are removed, so these don't use up places: ten entries of which
 * three are blank give seven keywords.
 */
const mostKeywords = 8

export function normalizeLessonSearchInit(data: unknown) {
  const { multi, keywordList, categoryList, category3 } = record<LessonChoices>(data)
  const { diffcult, teacher } = record<LessonChoices['category3']>(category3)
  // A keyword is either plain text or an object that carries it in `value`; both kinds may stand
  // in one list, so each entry is looked at by itself.
  const keywords: unknown[] = Array.isArray(keywordList) ? keywordList : []
  return {
    sorts: records<LessonChoices['multi'][number]>(multi).map(({ name, sort }) => ({ name: textOf(name), sort: textOf(sort) })),
    hotKeywords: keywords.map((entry) => trimmed(isPlainObject(entry) ? entry.value : entry)).filter(Boolean).slice(0, mostKeywords),
    categories: records<CategoryRow>(categoryList).map(normalizeCategory),
    difficulties: records<{ diff: number; name: string }>(diffcult).map(({ diff, name }) => ({ diff: numberOf(diff), name: textOf(name) })),
    teachers: records<{ id: number; teacher: string }>(teacher).map((row) => ({ id: sentId(row.id), teacher: textOf(row.teacher) })),
  }
}

export interface LessonCategory {
  id: Id
  name: string
  /** It stands for all of them. */
  isAll: boolean
  /** "" without a picture. */
  ico: string
  /**
   * The categories one level down, in the same shape; an empty list ends the branch.
   */
  second: LessonCategory[]
}

/**
 * Calls itself for `second`, so the tree becomes as deep as the data is. A row without a list
 * there gets an empty one, which ends the recursion.
 */
function normalizeCategory(row: FieldsOf<CategoryRow>): LessonCategory {
  return { id: sentId(row.id), name: textOf(row.name), isAll: Boolean(row.isAll), ico: trimmed(row.ico), second: records<CategoryRow>(row.second).map(normalizeCategory) }
}

export type SeriesLesson = ReturnType<typeof normalizeSeriesLesson>

/**
 * Reads a lesson as it stands inside a series, without the teacher and series fields of a full
 * row. It lets an empty id through; normalizeSeries removes such lessons.
 */
export function normalizeSeriesLesson(row: FieldsOf<SeriesLessonRow & OldCover>) {
  return {
    id: sentId(row.id),
    bookname: trimmed(row.bookname),
    image: coverOf(row),
    ...priceOf(row),
    totalson: numberOf(row.totalson),
    seriesOrder: numberOf(row.series_order),
    isbuy: numberOf(row.isbuy),
    /** How many of its sections the user has learned. */
    learned: numberOf(row.learned),
  }
}

export type SeriesBundle = ReturnType<typeof normalizeSeriesBundle>

/** The offer to buy a whole series. */
export function normalizeSeriesBundle(value: unknown) {
  const row = record<BundleRow>(value)
  const price = numberOf(row.price)
  // A full price that is missing or 0 counts as the price itself, so that the deduction worked out
  // below becomes 0 rather than negative.
  const fullPrice = numberOf(row.full_price) || price
  const marketprice = numberOf(row.marketprice)
  // The service's own remain_sum and deduction win, even when they are 0, since ?? gives way only
  // to null and undefined. Otherwise the deduction is the difference rounded to cents: 0.3 less
  // 0.1 is 0.19999999999999998 in floating point, times 100 rounds to 20, and gives 0.2. Math.max
  // keeps it at 0 when the price is above the full price.
  return {
    enabled: numberOf(row.enabled),
    price,
    fullPrice,
    marketprice,
    remainSum: numberOf(row.remain_sum ?? marketprice),
    ownedCount: numberOf(row.owned_count),
    deduction: numberOf(row.deduction ?? Math.max(0, Math.round((fullPrice - price) * 100) / 100)),
    /** 0: for ever. */
    validityDays: numberOf(row.validity_days),
    isbuy: numberOf(row.isbuy),
  }
}

export type SeriesTeacher = ReturnType<typeof normalizeTeacher>

/** null for whoever has no name. */
export function normalizeSeriesTeacher(value: unknown): SeriesTeacher | null {
  const teacher = isPlainObject(value) ? normalizeTeacher(value) : null
  // The name is tested after trimming, so one made of blanks counts as none.
  return teacher?.teacher ? teacher : null
}

/**
 * Keeps a teacher without a name, unlike normalizeSeriesTeacher, which builds on it and turns him
 * into null.
 */
export function normalizeTeacher(row: FieldsOf<TeacherCard>) {
  return { id: sentId(row.id), ...teacherOf(row) }
}

export type TeacherRow = ReturnType<typeof normalizeTeacherRow>

/** A teacher with what a list says of him. */
export function normalizeTeacherRow(row: FieldsOf<SentTeacher>) {
  // Also serves the details of a single teacher, whose fields must be renamed to the ones read
  // here before the call.
  return {
    ...normalizeTeacher(row),
    /** HTML. */
    teacherdes: trimmed(row.teacherdes),
    rate: trimmed(row.rate),
    score5: trimmed(row.score5),
    studentNum: numberOf(row.student_num),
    lessonCount: numberOf(row.lessonCount),
    /** 1: he has a new lesson. */
    newlesson: numberOf(row.newlesson),
    isCollect: numberOf(row.iscollect) !== 0,
  }
}

export type LessonSeries = NonNullable<ReturnType<typeof normalizeSeries>>

/** null for what has no id. */
export function normalizeSeries(value: unknown) {
  const row = record<SeriesRow>(value)
  const id = numberOf(row.id)
  // An id must be above 0 here, whereas lessons are only dropped for an empty one.
  if (id <= 0) return null
  const name = trimmed(row.name)
  // Read before the result is put together, because their number stands in for a total that is
  // missing or 0. The total that was sent wins otherwise, so it may differ from the length of this
  // list.
  const lessons = records<SeriesLessonRow>(row.lessons).map(normalizeSeriesLesson).filter((lesson) => lesson.id !== '')
  // Any kind but 2 becomes 1, which leaves callers two cases. In `teachers` the nameless vanish,
  // since flatMap flattens the empty array put in place of null; the single `teacher` is kept even
  // without a name.
  return {
    id,
    name,
    shortName: trimmed(row.short_name) || name,
    kind: numberOf(row.kind) === 2 ? 2 : 1,
    cover: trimmed(row.cover),
    descript: trimmed(row.descript),
    teacherId: numberOf(row.teacherid),
    teachers: (Array.isArray(row.teachers) ? row.teachers : []).flatMap((teacher: unknown) => normalizeSeriesTeacher(teacher) ?? []),
    total: numberOf(row.total) || lessons.length,
    /** The place of the lesson that was asked for, 0 without one. */
    order: numberOf(row.order),
    boughtCount: numberOf(row.bought_count),
    score: numberOf(row.score),
    evaluateTotal: numberOf(row.evaluate_total),
    bundle: normalizeSeriesBundle(row.bundle),
    lessons,
    teacher: isPlainObject(row.teacher) ? normalizeTeacher(row.teacher) : null,
  }
}

export type CatalogSection = ReturnType<typeof normalizeSection>

export function normalizeSection(row: FieldsOf<SectionRow>) {
  // A missing tid is set to 0 by hand, because sentId would make text of it and the test for 0
  // would fail.
  return {
    id: sentId(row.id),
    title: trimmed(row.title),
    videotime: trimmed(row.videotime),
    /** In MB. */
    videosize: numberOf(row.videosize),
    learnsum: numberOf(row.learnsum),
    sectiontype: numberOf(row.sectiontype),
    /** 1: it may be tried without buying. */
    isFree: numberOf(row.is_free),
    videourl: trimmed(row.videourl),
    /** In percent. */
    userLearnRatio: numberOf(row.user_learn_ratio),
    /** The ids of the records that hold its lines. */
    qpzj: (Array.isArray(row.qpzj) ? row.qpzj : []).map((id: unknown) => sentId(id)),
    fen: trimmed(row.fen),
    /** Not 0: a position to practise. */
    tid: row.tid === undefined || row.tid === null ? 0 : sentId(row.tid),
  }
}

export type CatalogChapter = ReturnType<typeof normalizeChapter>

/**
 * Chapters and sections aren't filtered by id, so their number and order follow the rows that were
 * sent. A chapter without a section list gets an empty one.
 */
export function normalizeChapter(row: FieldsOf<ChapterRow>) {
  return {
    id: sentId(row.id),
    title: trimmed(row.title),
    isEnd: numberOf(row.is_end),
    isFree: numberOf(row.is_free),
    sections: records<SectionRow>(row.section).map(normalizeSection),
  }
}

export type LessonRecord = NonNullable<ReturnType<typeof normalizeLessonRecord>>

/** Where the user was last in a lesson; null when he hasn't begun. */
export function normalizeLessonRecord(value: unknown) {
  const row = record<LessonPlace>(value)
  // A section id of 0 or below means that there is no place yet. The check works on the number,
  // while the result keeps the id as it was sent.
  if (numberOf(row.sectionid) <= 0) return null
  return { sectionid: sentId(row.sectionid), playtime: numberOf(row.playtime), title: trimmed(row.title), ptitle: trimmed(row.ptitle) }
}

export type MyLessonRow = ReturnType<typeof normalizeMyLessonRow>

/** A lesson that the user owns. */
export function normalizeMyLessonRow(row: FieldsOf<SentMyLesson & OldCover>) {
  // `type` tells lessons from series in the mixed feed. `lessonid` falls back to the row's own id
  // when it is missing, so the two are the same for such rows.
  return {
    type: 'lesson' as const,
    id: sentId(row.id),
    lessonid: sentId(row.lessonid ?? row.id),
    bookname: trimmed(row.bookname),
    image: coverOf(row),
    totalson: numberOf(row.totalson),
    /** How many sections are out. */
    count: numberOf(row.count),
    studying: trimmed(row.studying),
    hasupdate: numberOf(row.hasupdate),
    /** 1: he may rate it; 2: he has. */
    status: numberOf(row.status),
    ...termOf(row),
    giftIntro: trimmed(row.gift_intro),
    /** Who gave it, 0 for nobody. */
    giftUid: numberOf(row.gift_uid),
    seriesOrder: numberOf(row.series_order),
  }
}

export function normalizeMyLessonRows(list: unknown): MyLessonRow[] {
  // Filters by lessonid and not by id: a row stays as long as it tells which lesson it is about.
  return records<SentMyLesson>(list).map(normalizeMyLessonRow).filter(({ lessonid }) => lessonid !== '')
}

export type MyLessonSeries = NonNullable<ReturnType<typeof normalizeMyLessonSeries>>

/** A series that the user has bought; null for what has no id. */
export function normalizeMyLessonSeries(row: FieldsOf<SentMySeries>) {
  const seriesId = numberOf(row.seriesid)
  if (seriesId <= 0) return null
  const orderid = numberOf(row.orderid)
  const name = trimmed(row.name)
  // Needed before the result is built: the first lesson lends its picture to a series without a
  // cover, and their count replaces a total that is missing or 0.
  const lessons = normalizeMyLessonRows(row.lessons)
  return {
    type: 'series' as const,
    // The same series may have been bought twice.
    id: `series-${seriesId}-${orderid}`,
    seriesId,
    name,
    shortName: trimmed(row.short_name) || name,
    cover: trimmed(row.cover) || (lessons[0]?.image ?? ''),
    teacher: trimmed(row.teacher),
    total: numberOf(row.total) || lessons.length,
    orderid,
    status: numberOf(row.status),
    ...termOf(row),
    learnedCount: numberOf(row.learned_count),
    lessons,
  }
}

/** Lessons and series as they were bought. */
export function normalizeMyLessonFeed(list: unknown): (MyLessonRow | MyLessonSeries)[] {
  return records<SentMyLesson | SentMySeries>(list).flatMap((row): (MyLessonRow | MyLessonSeries)[] => {
    // Whatever isn't marked as a series is read as a lesson. The row goes through the list reader,
    // wrapped in an array, so that the same filter for missing ids applies.
    if (row.type !== 'series') return normalizeMyLessonRows([row])
    // null for a series without an id above 0; the empty array below then removes it from the
    // feed.
    const series = normalizeMyLessonSeries(row)
    return series ? [series] : []
  })
}

function termOf({ validity, addtime }: FieldsOf<Pick<SentMyLesson, 'validity' | 'addtime'>>) {
  // "0" means the same as no last day, so both become "". Anything but text is also read as "".
  return {
    /** The last day, "" for ever. */
    validity: typeof validity === 'string' && validity !== '0' ? validity : '',
    addtime: typeof addtime === 'string' ? addtime : '',
  }
}

function priceOf({ price, marketprice }: FieldsOf<Pick<SentLesson, 'price' | 'marketprice'>>) {
  const yuan = numberOf(price)
  // Free is everything below 1, not just 0: a price of 0.5 counts as free, a price of 1 doesn't.
  return { price: yuan, marketprice: numberOf(marketprice), isFree: yuan < 1 }
}

function teacherOf({ teacher, appellation, teacherphoto }: FieldsOf<Omit<TeacherCard, 'id'>>) {
  return { teacher: trimmed(teacher), appellation: trimmed(appellation), teacherphoto: trimmed(teacherphoto) }
}

function coverOf({ images, image }: FieldsOf<Pick<SentLesson, 'images'> & OldCover>): string {
  // `image` is only used when `images` is null or missing; an empty `images` stays empty.
  return trimmed(images ?? image)
}

function trimmed(value: unknown): string {
  return textOf(value).trim()
}

/** As it was sent, since it is sent back. */
function sentId(value: unknown): Id {
  // Numbers pass unchanged and the rest becomes text: 7 stays 7 and "7" stays "7". The list
  // readers take the resulting "" as the sign of a missing id.
  return typeof value === 'number' ? value : textOf(value)
}

export type WatchedDay = ReturnType<typeof normalizeWatchedDay>

/** What the user watched on one day, with the day as he reads it. */
export function normalizeWatchedDay({ days, day }: FieldsOf<SentWatchedDay>) {
  // The ids become text here, unlike in the other rows, and the row's `id` is given out as `sid`,
  // beside the lesson's own id.
  return {
    days: trimmed(days),
    items: records<WatchedSection>(day).map(({ lessonid, id, addtime, playtime, title, bookname, images }) => ({
      lessonid: textOf(lessonid), sid: textOf(id), addtime: trimmed(addtime), playtime: numberOf(playtime), title: trimmed(title),
      bookname: trimmed(bookname), image: coverOf({ images }),
    })),
  }
}
