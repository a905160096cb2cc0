/** Courses ("lessons"): what the app and the service tell each other of them. */

import type { AppLink } from './app-link'
import type { PageQuery } from './page-query'

type Id = number | string

export interface TeacherCard {
  id: number
  teacher: string
  /** His title. */
  appellation: string
  /** The address of his picture. */
  teacherphoto: string
}

/** A lesson wherever several are listed; amounts in yuan, below 1: free. */
export interface LessonRow extends Omit<TeacherCard, 'id'> {
  id: number
  bookname: string
  /** The address of its cover. */
  images: string
  /** Of the plan that is chosen at first. */
  price: number
  marketprice: number
  /** The share of 4 and 5 stars, 0 to 1. */
  score: number
  /** How many videos, audio and texts it has. */
  totalson: number
  /** How many learn it. */
  virtual_buynum: number
  self_employed: 0 | 1
  /** 0: in no series. */
  seriesid: number
  series_name: string
  /** "" or missing: that of a lesson stands for it. */
  series_cover?: string
  series_total: number
  /** How many of these the user has, also those that a list leaves out. */
  series_bought: number
  series_order: number
  /** 1: bought; 2: opened by a membership. */
  isbuy: 0 | 1 | 2
  /** The section, with its chapter, whose title has what was searched for; missing where the lesson's own has it. */
  found?: { cid: number; id: number; title: string }
}

export const sectionTypes = { video: 1, text: 2, audio: 3, link: 4 } as const
export type SectionType = (typeof sectionTypes)[keyof typeof sectionTypes]

/** A position to practise is a row of its own with its number in `tid`. */
export interface SectionRow {
  id: number
  title: string
  /** "mm:ss" or "h:mm:ss" */
  videotime: string
  /** In MB. */
  videosize: number
  learnsum: number
  sectiontype: SectionType
  /** 1: everybody may try it. */
  is_free: 0 | 1
  /** "" for whoever may not watch it. */
  videourl: string
  /** How much of it the user has learned, in percent. */
  user_learn_ratio: number
  /** The records that hold its lines. */
  qpzj: number[]
  /** Of a position to practise: board part and side letter. */
  fen: string
  tid: number
}

export interface ChapterRow {
  id: number
  title: string
  /** 1: nothing is to come any more. */
  is_end: 0 | 1
  is_free: 0 | 1
  section: SectionRow[]
}

export interface BundleRow {
  /** 1: it is on sale. */
  enabled: 0 | 1
  /** What this user pays. */
  price: number
  /** What somebody pays who owns none of its lessons. */
  full_price: number
  marketprice: number
  /** What the lessons that he doesn't own cost one by one. */
  remain_sum: number
  owned_count: number
  /** What the owned lessons take off the price. */
  deduction: number
  /** 0: for ever. */
  validity_days: number
  isbuy: 0 | 1
}

export interface SeriesLessonRow extends Pick<LessonRow, 'id' | 'bookname' | 'images' | 'price' | 'marketprice' | 'totalson' | 'series_order' | 'isbuy'> {
  /** How many of its sections the user has learned. */
  learned: number
}

export interface SeriesRow {
  id: number
  name: string
  short_name: string
  kind: 1 | 2
  cover: string
  /** HTML. */
  descript: string
  teacherid: number
  teacher: TeacherCard
  teachers: TeacherCard[]
  total: number
  /** The place of the lesson that was asked for, 0 without one. */
  order: number
  bought_count: number
  score: number
  evaluate_total: number
  bundle: BundleRow
  lessons: SeriesLessonRow[]
}

/** How a lesson's teacher can be asked; "" for each way that there isn't. */
export interface TeacherContact {
  weixin_qrcode: string
  qq: string
  qqhref: string
  qqgroup: string
  qqgroupLink: string
}

/** A lesson's own texts and figures. */
export interface LessonAbout extends TeacherContact {
  bookname: string
  images: string
  price: number
  marketprice: number
  self_employed: 0 | 1
  difficulty: string
  /** The name of the playing level that it is for. */
  strength_id: string
  totalson: number
  buyTotal: number
  /** A number, or "不限". */
  stock: number | string
  /** 1: it is limited. */
  stock_config: 0 | 1
  score: number
  /** The points that come with its purchase. */
  integral: number
  /** HTML. */
  descript: string
  vipview: string
  /** The number of its club, 0 without one. */
  aid: number
  teacherid: number
  initFen: string
  /** 2 or "b": black. */
  first_hand: number | string
  chat_channel: string
  /** Below 0 none, 0 the channel, 1 the teacher's group, else the lesson's id. */
  chat_type: number
}

/** Before a teacher's number: the channel of the group of all who learn from him. */
export const teachersGroups = 10_000_000

export interface LessonTeacher extends TeacherCard {
  /** HTML. */
  teacherdes: string
  score5: string
  rate: string
  total: number
  student_num: number
}

/** Where the user was last. */
export interface LessonPlace {
  sectionid: number
  /** Seconds. */
  playtime: number
  title: string
  ptitle: string
}

export interface LessonInit {
  isbuy: 0 | 1 | 2
  canEvaluate: 0 | 1
  isCollect: 0 | 1
  /** 1: it is the user's own course. */
  isTeacher: 0 | 1
  section_count: number
  evaluate_total: number
  commentsTotal: number
  notice: string
  candownload?: 0 | 1
  record?: LessonPlace
  lesson: LessonAbout
  teacher: LessonTeacher
  series?: SeriesRow
  bundles: SeriesRow[]
}

export interface SectionContent {
  id: number
  videourl: string
  /** Where the user stopped, in seconds. */
  playtime: number
  videotime: string
  sectiontype: SectionType
  /** HTML. */
  content: string
}

export interface Banner {
  img: string
  extra: AppLink
}

export interface LearnTabData {
  bannerList: Banner[]
  categoryList: { id: number; name: string; ico: string; isall?: 1 }[]
  category: { title: string; type: string }[]
  recommendList: { title: string; list: LessonRow[] }[]
  teacherList: TeacherCard[]
  lessonList: { rec_name: string; recid: number; lesson: LessonRow[] }[]
  record?: { lessontitle: string; sectiontitle: string; appLink: { params: { id: number; sid: number } } }
  /** What new accounts may claim. */
  regGive?: { img: string; windowtype: number; link: string; windowname: string }
}

export interface CategoryRow {
  id: number
  name: string
  isAll?: 1
  /** The address of its picture. */
  ico?: string
  second?: CategoryRow[]
}

export interface LessonChoices {
  multi: { name: string; sort: string }[]
  keywordList: { value: string }[]
  categoryList: CategoryRow[]
  /** Of the teachers 0 stands for all. */
  category3: { diffcult: { diff: number; name: string }[]; teacher: { id: number; teacher: string }[] }
}

export interface LessonQuery extends PageQuery {
  keyword?: string
  cat?: Id
  sort?: string
  diff?: number
  /** "3,7" */
  teacher?: string
}

export interface InterestGroup {
  item: string
  list: { id: number; name: string; type: 'cat' | 'teac' | 'diff'; isChoose: 0 | 1; /** The address of its picture. */ ico?: string }[]
}

/** A lesson that the user owns. */
export interface MyLessonRow {
  type: 'lesson'
  id: number
  lessonid: number
  bookname: string
  images: string
  totalson: number
  count: number
  /** The title of the section that he is at. */
  studying: string
  /** How many sections have come since he looked. */
  hasupdate: number
  /** 1: he may rate it; 2: he has. */
  status: 0 | 1 | 2
  /** The last day, "0" for ever. */
  validity: string
  addtime: string
  gift_intro: string
  /** Who gave it, 0 for nobody. */
  gift_uid: number
  series_order: number
}

/** A lesson that shows some position, or explains an opening. */
export interface PositionLessonRow {
  id: number
  /** The first of its chapters that does. */
  cid: number
  ctitle: string
  bookname: string
  images: string
  teacher: string
  /** In how many of its sections. */
  nums: number
}

/** A lesson that explains a game: its section `sid` shows the last position of the game that any lesson knows. */
export interface GameLessonRow extends LessonRow {
  sid: number
}

export interface GameLessons {
  lessonInfo: {
    lessonInfo: GameLessonRow[]
    /** The opening that was played, "" for none with a name. */
    nameTotal: string
  }
}

/** A lesson with the user's heart. */
export interface CollectedLesson extends LessonRow, Pick<MyLessonRow, 'count' | 'hasupdate'> {}

export interface MySeriesRow extends Pick<MyLessonRow, 'addtime' | 'status' | 'validity'> {
  type: 'series'
  seriesid: number
  orderid: number
  name: string
  short_name: string
  cover: string
  teacher: string
  total: number
  learned_count: number
  lessons: MyLessonRow[]
}

export interface MyLessonsInit {
  record?: { lessonid: number; sectionid: number; lessontitle: string; sectiontitle: string; playtime: number }
  /** Today, in minutes. */
  studytime: number
  buy_nums: number
}

export interface WatchedSection {
  lessonid: number
  /** Of the section. */
  id: number
  /** Unix seconds. */
  addtime: number
  /** Where he stopped, in seconds. */
  playtime: number
  title: string
  /** Name and picture of the course. */
  bookname: string
  images: string
}

/** What was watched on a day, under its name. */
export interface WatchedDay {
  days: string
  day: WatchedSection[]
}

export interface TeacherRow extends TeacherCard {
  teacherdes: string
  rate: string
  score5: string
  student_num: number
  lessonCount: number
  newlesson: number
  iscollect: 0 | 1
}

export interface TeacherInit extends Omit<TeacherCard, 'id'> {
  teacherdes: string
  rate: string
  score5: string
  student_num: number
  lesson_total: number
  evaluate_total: number
  isCollect: 0 | 1
  /** 1: the user is this teacher. */
  teacherself: 0 | 1
}

export interface TeacherSeriesRow {
  id: number
  name: string
  short_name: string
  cover: string
  total: number
  bought: number
  score: number
  evaluate_total: number
  bundle: Pick<BundleRow, 'enabled' | 'price' | 'marketprice'>
  lessons: LessonRow[]
}
