/*
 * Holds the state of one comment's thread: the comment, its paged replies, the draft of an answer,
 * and what the user can do with them. The first page of replies and the comment are fetched
 * together, so a comment that is gone leaves an empty, finished list. Changes to the comment or
 * its number of replies go out as `commentChangedEvent`, by which lists elsewhere stay in step. A
 * change of user renews the replies.
 */
import { computed, onScopeDispose, proxyRefs, ref, watch } from 'vue'
import type { CommentPlace } from '@/core/protocol/comments'
import { toast } from '@/kit/dialogs'
import { emit } from '@/kit/events'
import type { CommentRecord } from '@/network/talk/comment-api'
import { usePagedList } from '@/utils/paged-list'
import { sessionState } from '@/utils/session'
import { requireLogin } from '@/wiring'
import { commentChangedEvent } from './comment-changed'
import { useCommentDraft } from './comment-draft'
import { toggleLike } from './comment-like'
import { removeAfterAsking } from './removal'
import { commentTalk, type CommentSubject, type Talk } from './talk'
import { unlessGone } from './unless-gone'

const pageSize = 10
const previewedReplies = 2

interface ThreadOptions {
  id: string
  /** Without an id it is the comment's own. */
  subject: CommentSubject
  talk?: Talk
  close(): void
}

/** One comment with all that was replied to it; the lists that show it hear of what changes. */
export function useCommentThread({ id, subject, talk = commentTalk, close }: ThreadOptions) {
  const main = ref<CommentRecord | null>(null)
  const replies = usePagedList((page) => {
    const listed = talk.api().fetchCommentReplies(id, page)
    // Both requests are under way before either is awaited; asking for page 1 again also reads the
    // comment anew.
    return page === 1 ? unlessGone(listed, loadMain()) : listed
  }, {}, { pageSize, keyOf: (reply: CommentRecord) => reply.id })
  // The id is "" until the comment has come, if the subject brought none; the draft has no place
  // to post to until then.
  const about = computed(() => ({ ...subject, id: subject.id || (main.value?.lessonid ?? '') }))
  const draft = useCommentDraft({
    talk,
    field: `thread ${id}`,
    place: (answered) => about.value.id ? { ...about.value, commentType: 'reply', commentId: id, ...(answered && { replyId: answered.id }) } : null,
    failure: '回复失败',
    async onPosted() {
      // Counted before the renewal, so that the new number shows without waiting for it; the
      // second `tell` brings the renewed replies.
      countReplies(1)
      await replies.renew()
      tell()
    },
  })
  let closing: ReturnType<typeof setTimeout> | undefined
  // Without this a thread left within the delay would still call `close`.
  onScopeDispose(() => clearTimeout(closing))
  void replies.refresh()
  watch(() => sessionState.uid, () => void replies.renew())

  async function loadMain(): Promise<boolean> {
    main.value = await talk.api().fetchComment(id)
    return main.value !== null
  }

  const placeOf = (reply?: CommentRecord): CommentPlace =>
    reply ? { ...about.value, commentType: 'reply', commentId: id, replyId: reply.id } : { ...about.value, commentType: 'comment', commentId: id }

  function countReplies(change: number): void {
    if (!main.value) return
    main.value.replynum = Math.max(0, main.value.replynum + change)
    tell()
  }

  function tell(): void {
    if (main.value) emit(commentChangedEvent, { id, replynum: main.value.replynum, reply: replies.list.slice(0, previewedReplies) })
  }

  return proxyRefs({
    main,
    replies,
    draft,
    about,
    send(): void {
      if (requireLogin()) void draft.send()
    },
    async like(reply?: CommentRecord): Promise<void> {
      const comment = reply ?? main.value
      if (!comment || !requireLogin()) return
      const { ok } = await toggleLike(comment, (wanted) => talk.api().toggleCommentLike(placeOf(reply), wanted))
      // The event has no field for the like of a reply, so only the comment's own like is told.
      if (ok && !reply) emit(commentChangedEvent, { id, islike: comment.islike === 1 ? 1 : 0, prizenum: comment.prizenum })
    },
    async removeMain(): Promise<void> {
      if (!(await removeAfterAsking('删除评论', talk.askComment, () => talk.api().deleteComment(placeOf())))) return
      emit(commentChangedEvent, { id, deleted: true })
      toast(talk.commentGone)
      closing = setTimeout(close, talk.closeAfter)
    },
    async removeReply(reply: CommentRecord): Promise<void> {
      if (!(await removeAfterAsking('删除回复', talk.askReply, () => talk.api().deleteComment(placeOf(reply))))) return
      // The reply leaves the list before the count changes: `countReplies` sends the first two
      // replies along, and this one must not be among them.
      replies.drop(({ id: other }) => other === reply.id)
      countReplies(-1)
    },
  })
}
