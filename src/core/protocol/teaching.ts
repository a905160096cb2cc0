import type { Attempted } from './wallet'

/** 1 he teaches, 2 his application waits, -1 it was refused. */
export type TeacherStatus = 1 | 2 | -1

/** A teacher, or who wants to be one, as he sees himself. Money is in yuan: what he can withdraw, and what he has. */
export interface OwnTeacher {
  /** 0 until he teaches. */
  id: number
  uid: number
  status: TeacherStatus
  teacher: string
  /** Plain text, as he wrote it. */
  teacherdes: string
  qq: string
  qqgroup: string
  weixin_qrcode: string
  teacherphoto: string
  addtime: number
  account: string
  nopay_lesson: number
  pay_lesson: number
  nopay_cashnum: number
  pay_cashnum: number
  nopay_othernum: number
  pay_othernum: number
}

export interface TeacherApplyInit {
  teacher?: OwnTeacher
  /** What a teacher gets of the price of his course, in percent. */
  teacher_income: number
}

/** Pictures are data URLs, or the addresses of those that stay. */
export interface TeacherApplication {
  teacher: string
  teacherdes: string
  qq: string
  qqgroup: string
  weixin_qrcode: string
  teacherphoto: string
}

export interface TeacherCenterInit {
  teacher?: OwnTeacher
  member: { mc_nickname: string; nickname: string; avatar: string }
  mylessoncount: number
  /** All that courses and memberships have ever brought, in yuan. */
  lessoncount: number
  vipcount: number
}

interface IncomeFacts {
  ordersn: string
  teacher: string
  remark: string
  addtime: number
}

/** From courses and memberships. */
export interface LessonIncomeRow extends IncomeFacts {
  income_amount: number
}

export interface FeeIncomeRow extends IncomeFacts {
  amount: number
}

export interface TeacherCashRow {
  id: number
  statu: string
  /** "YYYY-MM-DD HH:mm", "" while it waits. */
  disposetime: string
  cash_num: number
  addtime: number
}

/** `cash_way`: 2 WeChat, 3 Alipay. */
export interface TeacherCash extends Attempted {
  cash_way: 2 | 3
  cash_num: number
  pay_account: string
}

/** A position that learners play out below a section. */
export interface TeacherTestRow {
  id: number
  title: string
  /** 1: learners see it. */
  status: 0 | 1
  stitle: string
  /** The largest comes first. */
  displayorder: number
  bookname: string
  /** Board part and side letter. */
  fen: string
}

export interface TeacherTest extends TeacherTestRow {
  lid: number
  sid: number
}

export interface TeacherTestInit {
  test?: TeacherTest
  lessonList: { lid: number; text: string }[]
}

export interface TestSectionChoice {
  sid: number
  text: string
  displayorder: number
}

/** `id` "" is a new one. */
export type NewTeacherTest = Pick<TeacherTest, 'lid' | 'sid' | 'title' | 'fen' | 'status' | 'displayorder'> & { id: number | ''; attempt: string }
