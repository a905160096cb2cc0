/** What people say of lessons and game records, and how they rate what they have used. */
import type { PageQuery } from './page-query'

type Id = number | string

/** Lessons and game records, whose ids stand at the same places. Where no type is named it is a lesson. */
export const commentedTypes = { lesson: 1, record: 2 } as const
export type CommentedType = (typeof commentedTypes)[keyof typeof commentedTypes]

/** A comment, or a reply to one. */
export interface CommentRow {
  id: number
  /** The comment or reply that it answers, 0 for a comment. */
  pid: number
  uid: number
  nickname: string
  avatar: string
  content: string
  /** The address of its picture, "" without one. */
  images: string
  /** "YYYY-MM-DD HH:mm" */
  addtime: string
  replynum: number
  /** How many like it. */
  prizenum: number
  islike: 0 | 1
  canDelete: 0 | 1
  /** Of a reply: whose reply it answers; missing when it answers the comment itself. */
  answered?: string
  /** When it is the lesson's teacher who writes. */
  teachername?: string
  /** What the teacher says to it. */
  teacherreply?: string
  /** The newest, for a first look. */
  reply: CommentRow[]
  /** Of the lesson or record. */
  lessonid: number
  bookname: string
}

export interface CommentQuery extends PageQuery {
  lessonid: Id
  type?: CommentedType
  orderby?: 'hot' | 'time'
  /** 1: the user's own alone. */
  ismine?: 1
}

/** A comment, or a reply below it. */
export interface CommentPlace {
  /** Of the lesson or record. */
  id: Id
  type?: CommentedType
  commentType: 'comment' | 'reply'
  commentId: Id
  replyId?: Id
}

export interface NewWords {
  content: string
  /** A picture as a data URL. */
  uploadFile?: string
  /** Random, and the same when it is sent again because no answer came: the service keeps one. */
  sendid?: string
}

/** Without `commentId` it starts a thread of its own. */
export interface NewComment extends Omit<CommentPlace, 'commentId'>, NewWords {
  commentId?: Id
}

export interface EvaluationRow {
  id: number
  uid: number
  nickname: string
  avatar: string
  /** 1 to 5 stars. */
  grade: number
  content: string
  /** The answer to it, "" without one. */
  reply: string
  /** "YYYY-MM-DD HH:mm" */
  addtime: string
}

/** Of a lesson, where several are spoken of. */
export interface LessonEvaluationRow extends EvaluationRow {
  lessonid: number
  bookname: string
}

/** What the user says of something that he has used. */
export interface NewEvaluation {
  /** 1 to 5. */
  grade: number
  content: string
}

/** A page of evaluations with what they come to. */
export interface Evaluations {
  list: EvaluationRow[]
  total: number
  /** Of a membership the share of those who are content, of a player the mean grade. */
  score: number
  /** 1: the user may write one now. */
  canEvaluate: 0 | 1
  /** 1: he has written one. */
  evaluated: 0 | 1
}
