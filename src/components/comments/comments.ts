/*
 * Holds the comments on one subject: a paged list that can be sorted or narrowed to the user's
 * own, their total, and the draft for a comment or a reply. The actions that need an account ask
 * `requireLogin` first. Removals made here and those heard of through `followComments` both end in
 * `drop`, which keeps list and total together.
 */
import { proxyRefs, ref, watch } from 'vue'
import { commentedTypes, type CommentPlace, type CommentQuery } from '@/core/protocol/comments'
import { toast } from '@/kit/dialogs'
import type { CommentRecord } from '@/network/talk/comment-api'
import { commentApi } from '@/page-services'
import { usePagedList } from '@/utils/paged-list'
import { sessionState } from '@/utils/session'
import { requireLogin } from '@/wiring'
import { followComments } from './comment-changed'
import { useCommentDraft } from './comment-draft'
import { toggleLike } from './comment-like'
import { removeAfterAsking } from './removal'
import type { CommentSubject } from './talk'

const pageSize = 10

export type CommentSort = Required<Pick<CommentQuery, 'orderby'>> & { ismine: 0 | 1 }

export type Comments = ReturnType<typeof useComments>

/** What people say of one thing, and what the user says and does there. */
export function useComments(subject: CommentSubject) {
  const sort: CommentSort = { orderby: 'hot', ismine: 0 }
  const list = usePagedList(
    (page, { orderby, ismine }) =>
      commentApi.fetchCommentList({ lessonid: subject.id, type: subject.type, page, psize: pageSize, orderby, ...(ismine && { ismine }) }),
    sort,
    { pageSize, keyOf: ({ id }: CommentRecord) => id },
  )
  /** Without replies. */
  const total = ref(0)
  const draft = useCommentDraft({
    field: `${subject.type ?? commentedTypes.lesson} ${subject.id}`,
    // Answering a comment makes the draft a reply to it; otherwise it is a comment on the subject
    // itself.
    place: (answered) => ({ ...subject, ...(answered ? { commentType: 'reply', commentId: answered.id } : { commentType: 'comment' }) }),
    failure: '操作失败',
    onPosted({ commentType }) {
      // A reply leaves the total as it is, but the list is renewed after either.
      if (commentType === 'comment') total.value++
      void list.renew()
    },
  })

  const placeOf = ({ id }: CommentRecord): CommentPlace => ({ ...subject, commentType: 'comment', commentId: id })

  function drop(id: string): void {
    // Being told twice of the same removal must lower the total once only: the second time the
    // comment is no longer in the list.
    if (!list.list.some((comment) => comment.id === id)) return
    list.drop((comment) => comment.id === id)
    total.value = Math.max(0, total.value - 1)
  }

  followComments(list, drop)
  // Whoever signs in has likes and words of his own.
  watch(() => sessionState.uid, () => void (list.list.length && list.renew()))

  return proxyRefs({
    subject,
    list,
    total,
    draft,
    /** For a subject that doesn't bring the number itself. */
    async countAll(): Promise<void> {
      // When the count can't be had, the total stays what it is at that moment.
      total.value = await commentApi.countComments(String(subject.id)).catch(() => total.value)
    },
    send(): void {
      if (requireLogin()) void draft.send()
    },
    sort(chosen: CommentSort): void {
      // Only the user's own comments need a login; a change of order alone doesn't.
      if (!chosen.ismine || requireLogin()) void list.applyFilters(chosen)
    },
    async like(comment: CommentRecord): Promise<void> {
      if (!requireLogin()) return
      const { ok, message } = await toggleLike(comment, () => commentApi.toggleCommentLike(placeOf(comment)))
      // The item already shows its former state again here; this says why.
      if (!ok) toast(message || '操作失败')
    },
    async remove(comment: CommentRecord): Promise<void> {
      if (await removeAfterAsking('删除评论', '确定删除这条评论？', () => commentApi.deleteComment(placeOf(comment)))) drop(comment.id)
    },
  })
}
