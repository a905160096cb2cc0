import { commentedTypes, type CommentPlace } from '@/core/protocol/comments'
import type { TalkApi } from '@/network/talk/comment-api'
import { commentApi } from '@/page-services'
import { commentedThings } from './commented-things'

/** What people talk about: a lesson without a `type`. */
export type CommentSubject = Pick<CommentPlace, 'id' | 'type'>

/** A place where people talk: its calls, and its words. */
export interface Talk {
  name: string
  api(): TalkApi
  /** Stands in the empty field below a thread until its comment has come. */
  invitation(subject: CommentSubject): string
  /** Before the name of whom an answer goes to: above the field, and in it. */
  answering: { hint: string; field: string }
  /** Asked before a comment goes with all its replies. */
  askComment: string
  askReply: string
  /** Says that the comment is gone; its thread closes when that has been read. */
  commentGone: string
  closeAfter: number
}

/** About lessons and records. */
export const commentTalk: Talk = {
  name: 'comment',
  api: () => commentApi,
  invitation: ({ type = commentedTypes.lesson }) => commentedThings[type].invitation,
  answering: { hint: '回复 ', field: '@' },
  askComment: '确认删除该评论吗？',
  askReply: '确定删除这条回复？',
  commentGone: '删除成功',
  closeAfter: 300,
}
