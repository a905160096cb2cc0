/*
 * Keeps the paged comments of one post, the draft beneath them and the count that the rest of the
 * app shows. A posted comment is put into the loaded list by hand instead of loading it again, and
 * each such change of the post's own comments is told through tellPostChanged. Comments removed
 * here or elsewhere go through the same drop, and a change of account renews the list.
 */
import { proxyRefs, watch } from 'vue'
import { followComments } from '@/components/comments/comment-changed'
import { useCommentDraft } from '@/components/comments/comment-draft'
import { toggleLike } from '@/components/comments/comment-like'
import { removeAfterAsking } from '@/components/comments/removal'
import { unlessGone } from '@/components/comments/unless-gone'
import type { CommentPlace } from '@/core/protocol/comments'
import type { CommentRecord } from '@/network/talk/comment-api'
import { forumApi } from '@/page-services'
import { usePagedList } from '@/utils/paged-list'
import { sessionState } from '@/utils/session'
import { requireLogin } from '@/wiring'
import { forumTalk } from '../forum/forum-talk'
import { tellPostChanged } from '../forum/post-changed'

const pageSize = 10

export interface PostCommentSort {
  order: 'hot' | 'asc' | 'desc'
  /** 1: the author's own alone. */
  owner: 0 | 1
}

interface PostCommentsOptions {
  id: string
  /** Reads the post again; false: it is gone. */
  loadPost(): Promise<boolean>
  /** How many comments the post has. */
  count(): number
  /** The user's own comment stands first. */
  onSaid(): void
}

/** What people say of a post, and what the user says and does there. */
export function usePostComments({ id, loadPost, count, onSaid }: PostCommentsOptions) {
  const sort: PostCommentSort = { order: 'hot', owner: 0 }
  const list = usePagedList(
    (page, { order, owner }) => {
      // Hot order and owner 0 are expressed by leaving the field out: the default sort sends
      // post_id and page alone.
      const listed = forumApi.fetchPostComments({ post_id: id, page, ...(order !== 'hot' && { sort: order }), ...(owner && { owner }) })
      // Only the first page reads the post again along with its comments; further pages do
      // without.
      return page === 1 ? unlessGone(listed, loadPost()) : listed
    },
    sort,
    { pageSize, keyOf: (comment: CommentRecord) => comment.id },
  )
  const draft = useCommentDraft({
    talk: forumTalk,
    field: id,
    place: (answered) => ({ id, ...(answered ? { commentType: 'reply', commentId: answered.id } : { commentType: 'comment' }) }),
    failure: '评论失败',
    onPosted({ commentId }, said) {
      // Without the new record there is nothing to insert, so the list is read again.
      if (!said) return void list.renew()
      const answered = list.list.find((comment) => comment.id === commentId)
      // It may have come when its answer got lost, and stand here since a refresh.
      if ((answered?.reply ?? list.list).some(({ id: known }) => known === said.id)) return
      // A reply goes under its comment and leaves the post's count alone. If the answered comment
      // isn't loaded, neither branch runs and nothing is shown.
      if (answered) {
        answered.reply = [said, ...answered.reply]
        answered.replynum++
      } else if (!commentId) {
        list.list = [said, ...list.list]
        countComments(1)
        onSaid()
      }
    },
  })

  const placeOf = (comment: CommentRecord): CommentPlace => ({ id, commentType: 'comment', commentId: comment.id })

  function countComments(change: number): void {
    // count() is still the number before the change; with 0 comments and a change of -1, 0 is
    // told.
    tellPostChanged({ id, replynum: Math.max(0, count() + change) })
  }

  function drop(gone: string): void {
    // A comment that is gone already isn't counted down twice, as when remove and followComments
    // both report the same one.
    if (!list.list.some((comment) => comment.id === gone)) return
    list.drop((comment) => comment.id === gone)
    countComments(-1)
  }

  followComments(list, drop)
  // Whoever signs in may find his own post, and his own words.
  watch(() => sessionState.uid, () => void list.renew())

  return proxyRefs({
    list,
    draft,
    send(): void {
      if (requireLogin()) void draft.send()
    },
    async like(comment: CommentRecord): Promise<void> {
      if (requireLogin()) await toggleLike(comment, (wanted) => forumApi.talk.toggleCommentLike(placeOf(comment), wanted))
    },
    async remove(comment: CommentRecord): Promise<void> {
      const isGone = await removeAfterAsking('删除评论', '确定删除该评论？', () => forumApi.talk.deleteComment(placeOf(comment)))
      if (isGone) drop(comment.id)
    },
  })
}
