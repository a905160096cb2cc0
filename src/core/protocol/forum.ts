/** What people write in the forum. Titles and contents come percent-encoded; only a new post's title goes as it was typed. */
import type { NewWords } from './comments'
import type { PageQuery } from './page-query'

type Id = number | string

export type ForumItem = 'post' | 'comment' | 'reply'

/** A view of the posts, or a word that they are about. */
export interface ForumTag {
  id: string
  tagname: string
}

export interface PostsQuery extends PageQuery {
  tabid?: Id
  /** "0": all. */
  tagid?: Id
  /** Of the newest: 1 by the latest comment, 0 by the day of the post. */
  sort_id?: 0 | 1
}

export interface PostRow {
  id: number
  uid: number
  nickname: string
  avatar: string
  posttitle: string
  content: string
  images: string[]
  /** Unix seconds, as the next. */
  addtime: number
  /** Of the latest comment, 0 without one. */
  replay_time: number
  prizenum: number
  replynum: number
  islike: 0 | 1
  /** 1: stands above all others; more: only marked so. */
  position: number
  /** How the user stands to its author. */
  isFollow: number
}

export interface NewPost {
  posttitle: string
  content: string
  /** Data URLs joined by "|", all of it percent-encoded. */
  uploadFile?: string
  attempt?: string
}

export interface PostCommentsQuery extends PageQuery {
  post_id: Id
  /** By time; missing: what people like best first. */
  sort?: 'asc' | 'desc'
  /** 1: the post's author alone. */
  owner?: 1
}

export type NewPostComment = NewWords & { post_id: Id }
export type NewPostReply = NewWords & { comment_id: Id; pid?: Id }

export interface PostReplyRow {
  id: number
  /** The reply that it answers, 0 for the comment itself. */
  pid: number
  /** Whose reply that is. */
  answered?: string
  uid: number
  nickname: string
  avatar: string
  content: string
  images: string[]
  /** Unix seconds. */
  addtime: number
  prizenum: number
  islike: 0 | 1
}

export interface PostCommentRow extends PostReplyRow {
  /** How many there are, and the newest. */
  reply: { count: number; list: PostReplyRow[] }
}
