/*
 * Reads what the learn tab and the choice of interests get from the service into records whose
 * texts are mostly trimmed and whose lists are real lists. `readLearnHome` takes the whole answer,
 * fresh or kept on the device, and gives each part to a small reader of its own; `readInterests`
 * stands apart and reads another answer. Nothing here calls the service or keeps state, so the
 * same data can be read again at any time.
 */
import { isPlainObject, numberOf, record, records, textOf, type FieldsOf } from '@/core/json'
import { lessonOfLink, type AppLink } from '@/core/protocol/app-link'
import type { Banner, InterestGroup, LearnTabData } from '@/core/protocol/lessons'
import { normalizeLessonRows, normalizeTeacher, type LessonRow } from './lesson-rows'

/**
 * The row type of one list in the answer: null and the members of the union that aren't arrays are
 * dropped first, then the element is taken.
 */
type RowOf<Key extends keyof LearnTabData> = Extract<NonNullable<LearnTabData[Key]>, readonly unknown[]>[number]
type Category = ReturnType<typeof categoryOf>
type LearnBanner = ReturnType<typeof bannerOf>

/** One kind of lessons of the learn tab. */
export interface LessonTag {
  title: string
  type: string
}

/**
 * The order matters: `tagsOf` fills gaps in a sent tag from the usual one at the same position.
 */
const usualTags: readonly LessonTag[] = [
  { title: '新课推荐', type: 'new' },
  { title: '热门课程', type: 'hot' },
  { title: '免费课程', type: 'free' },
  { title: '为你推荐', type: 'user' },
]

/** The lessons of a day. */
export interface DaySection {
  recName: string
  recid: string
  lesson: LessonRow[]
}

/**
 * Several parts are typed by their readers' results, so a change to a reader shows up here.
 */
export interface LearnHome {
  banner: LearnBanner[]
  middle: Category[]
  category: LessonTag[]
  recommendList: { title: string; list: LessonRow[] }[]
  teacherList: ReturnType<typeof normalizeTeacher>[]
  lessons: DaySection[]
  /** What was learned last; null: nothing yet. */
  record: ReturnType<typeof lastStudy> | null
  /**
   * null unless the service sends a record for the gift.
   */
  regGive: ReturnType<typeof giftOf> | null
}

/** What the learn tab shows, from the service or from the device's own copy; without either, the usual kinds of lessons. */
export function readLearnHome(data: unknown): LearnHome {
  const sent = record<LearnTabData>(data)
  return {
    banner: records<Banner>(sent.bannerList).map(bannerOf).filter(({ img }) => img),
    middle: records<RowOf<'categoryList'>>(sent.categoryList).map(categoryOf),
    category: tagsOf(sent.category),
    recommendList: records<RowOf<'recommendList'>>(sent.recommendList).map(({ title, list }) => ({ title: trimmed(title), list: normalizeLessonRows(list) })),
    teacherList: records<RowOf<'teacherList'>>(sent.teacherList).map(normalizeTeacher),
    lessons: records<RowOf<'lessonList'>>(sent.lessonList).map(({ rec_name, recid, lesson }) => ({
      recName: trimmed(rec_name), recid: trimmed(recid), lesson: normalizeLessonRows(lesson),
    })),
    record: isPlainObject(sent.record) ? lastStudy(sent.record) : null,
    regGive: isPlainObject(sent.regGive) ? giftOf(sent.regGive) : null,
  }
}

/**
 * `lesson` is read from the whole link, while `path` is passed on for other links, too; `isPage`
 * tells whether the link is of the type "window". A banner with an empty `img` is later dropped by
 * `readLearnHome`.
 */
function bannerOf({ img, extra }: FieldsOf<Banner>) {
  const { type, path } = record<AppLink>(extra)
  return { img: trimmed(img), lesson: lessonOfLink(extra), isPage: type === 'window', path: trimmed(path) }
}

function categoryOf({ id, name, ico, isall }: FieldsOf<RowOf<'categoryList'>>) {
  return { id: trimmed(id), name: trimmed(name), ico: trimmed(ico), isAll: numberOf(isall) === 1 }
}

/**
 * A missing title or type is borrowed by position: a first tag with only a title gets the type
 * "new". An empty text is kept, as only null and undefined count as missing, and from the fifth
 * tag on there is nothing to borrow.
 */
function tagsOf(sent: unknown): LessonTag[] {
  const tags = records<LessonTag>(sent).map(({ title, type }, index) => ({
    title: textOf(title ?? usualTags[index]?.title), type: textOf(type ?? usualTags[index]?.type),
  }))
  // Hands out a copy, so that a caller who changes the list leaves the shared one as it is.
  return tags.length ? tags : [...usualTags]
}

function lastStudy({ lessontitle, sectiontitle, appLink }: FieldsOf<LearnTabData['record']>) {
  // The ids lie two levels down, in the link's `params`. Each level goes through `record`, so a
  // missing link doesn't throw.
  const { id, sid } = record<{ id: number; sid: number }>(record<{ params: unknown }>(appLink).params)
  return { lessontitle: trimmed(lessontitle), sectiontitle: trimmed(sectiontitle), id: trimmed(id), sid: trimmed(sid) }
}

/**
 * `claimed` is true for a `windowtype` of 0 or "0"; an absent one becomes NaN and so counts as a
 * page to open.
 */
function giftOf({ img, windowtype, link, windowname }: FieldsOf<LearnTabData['regGive']>) {
  return {
    img: trimmed(img),
    /** One tap and the user has it; others open a page. */
    claimed: Number(windowtype) === 0,
    link: trimmed(link),
    windowname: trimmed(windowname),
  }
}

export interface Interest {
  id: string
  name: string
  /** "cat" a category, "teac" a teacher, "diff" a playing level */
  type: string
  /** Its picture; "" without one. */
  ico: string
  isChoose: boolean
}

export interface Interests {
  item: string
  list: Interest[]
}

/**
 * The groups keep the order in which they were sent. Ids come out as text, the form that
 * `submitLessonInterests` takes.
 */
export function readInterests(category: unknown): Interests[] {
  return records<InterestGroup>(category).map(({ item, list }) => ({
    item: trimmed(item),
    list: records<InterestGroup['list'][number]>(list).map(({ id, name, type, ico, isChoose }) => ({
      id: trimmed(id), name: trimmed(name), type: textOf(type), ico: trimmed(ico), isChoose: Boolean(isChoose),
    })),
  }))
}

function trimmed(value: unknown): string {
  return textOf(value).trim()
}
