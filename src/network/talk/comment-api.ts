/*
 * Wraps the comment calls, and the calls for liking a record, in functions that give tidy values.
 * Rows pass through `normalizeComment`, which trims texts, turns flags and counts into fixed types
 * and does the same for the replies inside a row. `TalkApi` is the contract for talking that the
 * forum fulfils too, so the same callers can work with either. The record functions read their
 * results from `message` instead of `data`.
 */
import { isPlainObject, numberOf, record, records, textOf, type FieldsOf } from '@/core/json'
import type { CommentPlace, CommentQuery, CommentRow, NewComment } from '@/core/protocol/comments'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { words } from '@/core/protocol/words'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf, foundData, normalizeApiReply } from '@/network/api/api-reply'
import { apiLists } from '@/network/list-page'
import { formatRelativeTime, formatServiceTime } from '@/utils/dates'
import type { ListPage } from '@/utils/paged-list'
import { profileAvatar } from '@/utils/pictures/avatar'

/**
 * The forum builds its comments in this shape as well, so a new field here has to be supplied
 * there too.
 */
export type CommentRecord = ReturnType<typeof normalizeComment>

/** Some services spell it so. */
interface OtherNames {
  /**
   * Read only where `canDelete` is null or undefined; a `canDelete` of 0 wins over it.
   */
  canDelte: unknown
}

/**
 * Goes one level deep: the replies inside are normalized without a `reply` list of their own.
 */
function normalizeComment(row: FieldsOf<CommentRow & OtherNames>) {
  return { ...normalizeReply(row), reply: records<CommentRow>(row.reply).map(normalizeReply) }
}

function normalizeReply(row: FieldsOf<CommentRow & OtherNames>) {
  // Taking only keys of `CommentRow` lets the type checker catch a misspelt field.
  const text = (field: keyof CommentRow) => textOf(row[field]).trim()
  return {
    id: text('id'),
    uid: text('uid'),
    nickname: text('nickname'),
    avatar: profileAvatar(row.avatar),
    content: text('content'),
    /** "" without a picture. */
    images: /^https?:\/\//.test(text('images')) ? text('images') : '',
    addtime: formatServiceTime(text('addtime'), formatRelativeTime),
    replynum: numberOf(row.replynum),
    prizenum: numberOf(row.prizenum),
    islike: numberOf(row.islike) === 1 ? 1 : 0,
    canDelete: numberOf(row.canDelete ?? row.canDelte) === 1,
    /** Whose reply this one answers, "" for the comment itself. */
    answered: text('answered'),
    teachername: text('teachername'),
    teacherreply: text('teacherreply'),
    lessonid: text('lessonid'),
    bookname: text('bookname'),
  }
}

/** What talking takes, wherever people talk. */
export interface TalkApi {
  fetchComment(id: string): Promise<CommentRecord | null>
  fetchCommentReplies(id: string, page: number): Promise<ListPage<CommentRecord>>
  /** May answer the comment as it stands there now. */
  postComment(comment: NewComment): Promise<ResultRecord<CommentRecord | null>>
  /**
   * `wanted` is the state to reach. The comment service below isn't sent it, so callers should go
   * by `liked`, and only when `ok` is true.
   */
  toggleCommentLike(place: CommentPlace, wanted: boolean): Promise<{ ok: boolean; liked: boolean; message: string }>
  deleteComment(place: CommentPlace): Promise<ResultRecord>
}

/** What people say of lessons and records, and whether they like a record. */
export function createCommentApi(api: Pick<ApiClient, 'callApi' | 'callApiRaw'>) {
  const list = apiLists(api)
  return {
    fetchCommentList: (query: CommentQuery) => list('comment', 'getCommentList', query, normalizeComment),

    /** null when there is none any more, or it is none of the user's business. */
    async fetchComment(commentid: string): Promise<CommentRecord | null> {
      const data: FieldsOf<CommentRow & { replytotal: unknown }> | null = foundData(await api.callApi('comment', 'getComment', { commentid }))
      // Here the number of answers comes as `replytotal`, which replaces `replynum` even when it
      // is 0.
      return data && normalizeComment({ ...data, replynum: data.replytotal ?? data.replynum })
    },

    fetchCommentReplies: (commentid: string, page: number) => list('comment', 'getReplyList', { commentid, page }, normalizeComment),

    postComment: (comment: NewComment) => api.callApi('comment', 'postComment', comment),

    async toggleCommentLike(place: CommentPlace) {
      const reply = await api.callApi('comment', 'postPrize', place)
      // Only type 1 means liked; a reply without a type gives false.
      return { ok: succeeded(reply), liked: numberOf(dataOf(reply).type) === 1, message: reply.message }
    },

    deleteComment: (place: CommentPlace) => api.callApi('comment', 'deleteComment', place),

    /** Of a record. */
    async countComments(id: string): Promise<number> {
      const reply = await api.callApi('comment', 'countComment', { id })
      // The count comes in `message`. A refusal gives 0 too, so it can't be told from a record
      // without comments.
      return succeeded(reply) ? numberOf(reply.message) : 0
    },

    async fetchRecordLikeCount(chessid: string): Promise<number> {
      const reply = await api.callApi('chess', 'chess_like_count', { chessid })
      // As with comments, the count is in `message`, and a refusal reads as 0.
      return succeeded(reply) ? numberOf(reply.message) : 0
    },

    async fetchRecordLiked(chessid: string): Promise<boolean> {
      // The raw reply is kept because `message` is needed as an object; the normalized one serves
      // only to judge success.
      const reply = await api.callApiRaw('chess', 'chess_like_get', { chessid })
      const { message } = record(reply)
      // An empty object means not liked: {} gives false, and an object with one key or more gives
      // true.
      return succeeded(normalizeApiReply(reply)) && isPlainObject(message) && Object.keys(message).length > 0
    },

    /** Whether the user likes the record now; null when the service refuses. */
    async toggleRecordLike(chessid: string): Promise<boolean | null> {
      const reply = await api.callApiRaw('chess', 'chess_like_click', { chessid })
      if (!succeeded(normalizeApiReply(reply))) return null
      // Any `info` but this one counts as liked, a missing one included.
      return record(record(reply).message).info !== words.likeGone
    },
  }
}
