/*
 * Reads and writes forum posts, their tags and the comments below them. Rows from the service pass
 * through the normalizers at the end, and comments take the shape of `CommentRecord`, so `talk`
 * can serve wherever a `TalkApi` is expected. Post and comment texts are encoded on the way out
 * and decoded on the way in. Likes and deletions of posts, comments and replies share one call
 * each, told apart by the item's type.
 */
import { isPlainObject, numberOf, records, textOf, type FieldsOf } from '@/core/json'
import type { CommentPlace } from '@/core/protocol/comments'
import type { ForumItem, ForumTag, NewPost, PostCommentRow, PostCommentsQuery, PostReplyRow, PostRow, PostsQuery } from '@/core/protocol/forum'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api/api-client'
import { foundData } from '@/network/api/api-reply'
import { apiLists, rowsOf } from '@/network/list-page'
import { formatRelativeTime } from '@/utils/dates'
import { safeDecodeURIComponent } from '@/utils/page-param'
import type { ListPage } from '@/utils/paged-list'
import { profileAvatar } from '@/utils/pictures/avatar'
import { currentUid } from '@/utils/stored'
import type { CommentRecord, TalkApi } from './comment-api'

export type PostRecord = ReturnType<typeof normalizePostRow>
export type PostTag = ReturnType<typeof normalizePostTags>[number]

/**
 * The highest page number that is ever asked for.
 */
const longestPage = 1_000_000

export function createForumApi(api: Pick<ApiClient, 'callApi'>) {
  const list = apiLists(api)

  // Sends the state to reach, not a flip. `liked` is true only if `data` is exactly true, so a
  // refusal reads as not liked and `ok` has to be looked at first.
  async function togglePostLike(type: ForumItem, id: string, wanted: boolean) {
    const reply = await api.callApi('tieba', 'prize', { type, id, like: wanted ? 1 : 0 })
    return { ok: succeeded(reply), liked: reply.data === true, message: reply.message }
  }

  const deletePostItem = (type: ForumItem, id: string) => api.callApi('tieba', 'dele', { type, id })

  /** What people say of a post, and to each other below it. */
  const talk: TalkApi = {
    async fetchComment(id) {
      const comment = foundData(await api.callApi('tieba', 'comment_get', { id }))
      return comment && normalizePostComment(comment)
    },
    fetchCommentReplies: (comment_id, page) => list('tieba', 'reply_list', { comment_id, page: pageNumber(page) }, normalizePostReply),
    // A comment hangs on the post by `id`; a reply hangs on a comment by `commentId`. `pid` names
    // the reply being answered and is sent only if `replyId` is a number other than 0: "12" gives
    // pid "12", while "0" or a missing one gives no field at all.
    async postComment({ commentType, id, commentId = '', replyId, content, ...rest }) {
      // Only the content is encoded here; the other fields, such as `uploadFile`, go on as the
      // caller gave them.
      const words = { content: encodePostText(content), ...rest }
      const reply: ResultRecord<PostCommentRow | PostReplyRow> =
        commentType === 'comment'
          ? await api.callApi('tieba', 'comment_add', { post_id: id, ...words })
          : await api.callApi('tieba', 'reply_add', { comment_id: commentId, ...(Number(replyId) && { pid: replyId }), ...words })
      // The service may accept a comment without sending its row back; then `data` is null
      // although the reply has succeeded.
      return { ...reply, data: succeeded(reply) && isPlainObject(reply.data) ? normalizePostComment(reply.data) : null }
    },
    // The type sent and the id have to belong together, so both are taken from the same place.
    toggleCommentLike: (place, wanted) => togglePostLike(place.commentType, idOf(place), wanted),
    deleteComment: (place) => deletePostItem(place.commentType, idOf(place)),
  }

  return {
    talk,
    togglePostLike,
    deletePostItem,

    fetchPostTabs: async () => normalizePostTags(rowsOf(await api.callApi('tieba', 'tab_list', {}))),
    fetchPostTags: async () => normalizePostTags(rowsOf(await api.callApi('tieba', 'tag_list', {}))),

    async fetchPostPage({ page, tabid, tagid, sortId }: { page: number; tabid?: string; tagid?: string; sortId?: PostsQuery['sort_id'] }): Promise<ListPage<PostRecord>> {
      // Empty tabs and tags are left out, but a sort id only if it is undefined, since 0 is a
      // valid one.
      const query = { page: pageNumber(page), ...(tabid && { tabid }), ...(tagid && { tagid }), ...(sortId !== undefined && { sort_id: sortId }) }
      const { rows, finished } = await list('tieba', 'tieba_list', query, normalizePostRow, '帖子加载失败，请重试')
      // Posts without an id are dropped after `finished` is settled, so a page may have fewer
      // rows, or none, and still not be the last.
      return { rows: rows.filter(({ id }) => id !== ''), finished }
    },

    /** null when there is none any more. */
    async fetchPost(id: string): Promise<PostRecord | null> {
      // The null of a missing post is passed on, not turned into an empty record.
      const post = foundData(await api.callApi('tieba', 'tieba_get', { id }))
      return post && normalizePostRow(post)
    },

    /** The pictures are data URLs. */
    addPost: ({ posttitle, content, images, attempt }: Pick<NewPost, 'posttitle' | 'content' | 'attempt'> & { images: readonly string[] }) =>
      api.callApi('tieba', 'tieba_add', {
        posttitle, attempt, content: encodePostText(content), ...(images.length > 0 && { uploadFile: encodeURIComponent(images.join('|')) }),
      }),

    // `page` is taken out of the query first; otherwise the spread would put the unchecked number
    // back.
    fetchPostComments: ({ page, ...query }: PostCommentsQuery) =>
      list('tieba', 'comment_list', { page: pageNumber(page), ...query }, normalizePostComment),
  }
}

/** Half a character, which no address can hold, goes. */
function encodePostText(text = ''): string {
  // `encodeURIComponent` throws on a lone surrogate, as is left when an emoji is cut in two. With
  // the `u` flag the pattern matches only such halves, and whole pairs stay.
  return encodeURIComponent(text.replace(/\p{Cs}/gu, ''))
}

/** A text that was never encoded stays as it is. */
function decodePostText(value: unknown): string {
  // Trimming comes before decoding, so spaces that were themselves encoded are kept.
  return safeDecodeURIComponent(textOf(value).trim())
}

/** A list of addresses, or a text that has commas between them. */
function splitImageList(value: unknown): string[] {
  // The text " a.png, ,b.png " gives three pieces, of which the blank one is dropped below.
  const pieces: unknown[] = Array.isArray(value) ? value : textOf(value).split(',')
  return pieces.map((piece) => textOf(piece).trim()).filter(Boolean)
}

/**
 * Ids are compared as texts, so a tag with the id 0 stays, while those with an empty or missing id
 * go.
 */
export function normalizePostTags(rows: readonly FieldsOf<ForumTag>[]) {
  return rows.map(({ id, tagname }) => ({ id: textOf(id), tagname: textOf(tagname).trim() })).filter(({ id }) => id !== '')
}

/**
 * Gives every field a value: an empty row has empty texts, zeros and no images. The id may be ""
 * here, and `fetchPostPage` relies on that to drop such rows.
 */
export function normalizePostRow(row: FieldsOf<PostRow>) {
  return {
    id: textOf(row.id),
    uid: textOf(row.uid),
    posttitle: decodePostText(row.posttitle),
    content: decodePostText(row.content),
    images: splitImageList(row.images),
    nickname: textOf(row.nickname).trim(),
    avatar: profileAvatar(row.avatar),
    addtime: numberOf(row.addtime),
    /** Of the latest comment, 0 without one. */
    replayTime: numberOf(row.replay_time),
    prizenum: numberOf(row.prizenum),
    replynum: numberOf(row.replynum),
    islike: row.islike ? 1 : 0,
    /** 1: stands above all others; more: only marked so. */
    position: numberOf(row.position),
    isFollow: numberOf(row.isFollow),
  }
}

/** As comments on anything else. */
export function normalizePostComment(row: FieldsOf<PostCommentRow>): CommentRecord {
  // `reply` is expected as an object with a count and a list. Anything else, also a missing one,
  // counts as no replies.
  const { count, list } = isPlainObject(row.reply) ? row.reply : {}
  // The order matters: `normalizePostReply` sets `replynum` to 0 and `reply` to an empty list, and
  // the real values must come after it.
  return { ...normalizePostReply(row), replynum: numberOf(count), reply: records<PostReplyRow>(list).map(normalizePostReply) }
}

/**
 * Fills in the fields that the forum doesn't have, and keeps only the first picture, as a
 * `CommentRecord` holds one address. The user may delete what bears his own uid; the check for ""
 * keeps a row without a uid from matching a user without one.
 */
function normalizePostReply(row: FieldsOf<PostReplyRow>): CommentRecord {
  const uid = textOf(row.uid)
  return {
    id: textOf(row.id),
    uid,
    nickname: textOf(row.nickname).trim(),
    avatar: profileAvatar(row.avatar),
    content: decodePostText(row.content),
    images: splitImageList(row.images)[0] ?? '',
    addtime: formatRelativeTime(row.addtime),
    replynum: 0,
    prizenum: numberOf(row.prizenum),
    islike: row.islike ? 1 : 0,
    canDelete: uid !== '' && uid === currentUid(),
    answered: textOf(row.answered).trim(),
    teachername: '',
    teacherreply: '',
    // An answer names its comment alone.
    lessonid: '0',
    bookname: '',
    reply: [],
  }
}

/**
 * For a reply `commentId` is passed over here, because the service is given the reply's own id.
 */
function idOf({ commentType, commentId, replyId }: CommentPlace): string {
  return textOf(commentType === 'reply' ? replyId : commentId)
}

function pageNumber(page: number): number {
  // 0, negative numbers and NaN all fail the comparison and give page 1; 5,000,000 is cut to
  // 1,000,000.
  return page > 0 ? Math.min(page, longestPage) : 1
}
