import { computed, onScopeDispose, proxyRefs, ref } from 'vue'
import type { CommentPlace } from '@/core/protocol/comments'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { emit } from '@/kit/events'
import type { CommentRecord } from '@/network/comment-api'
import { toUserErrorText } from '@/network/user-error-text'
import { queueModal } from '@/utils/modal-queue'
import { usePagedList } from '@/utils/paged-list'
import { commentApi, requireLogin } from '@/wiring'
import { commentChangedEvent } from './comment-changed'
import { useCommentDraft } from './comment-draft'
import { toggleLike } from './comment-like'
import type { CommentSubject } from './comments'

const pageSize = 10
/** The user reads that it is gone before its thread closes. */
const closeAfter = 300

interface ThreadOptions {
  id: string
  /** Without an id it is the comment's own. */
  subject: CommentSubject
  close(): void
}

/** One comment with all that was replied to it; the lists that show it hear of what changes. */
export function useCommentThread({ id, subject, close }: ThreadOptions) {
  const main = ref<CommentRecord | null>(null)
  const replies = usePagedList(async (page) => {
    const [rows] = await Promise.all([commentApi.fetchCommentReplies(id, page), page === 1 && loadMain()])
    return rows
  }, {}, { pageSize, keyOf: (reply: CommentRecord) => reply.id })
  const about = computed(() => ({ ...subject, id: subject.id || (main.value?.lessonid ?? '') }))
  const draft = useCommentDraft({
    place: (answered) => about.value.id ? { ...about.value, commentType: 'reply', commentId: id, ...(answered && { replyId: answered.id }) } : null,
    failure: '回复失败',
    onPosted() {
      countReplies(1)
      void replies.refresh()
    },
  })
  let closing: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(closing))
  void replies.refresh()

  async function loadMain(): Promise<void> {
    main.value = await commentApi.fetchComment(id)
  }

  const placeOf = (reply?: CommentRecord): CommentPlace =>
    reply ? { ...about.value, commentType: 'reply', commentId: id, replyId: reply.id } : { ...about.value, commentType: 'comment', commentId: id }

  function countReplies(change: number): void {
    if (!main.value) return
    const replynum = Math.max(0, main.value.replynum + change)
    main.value.replynum = replynum
    emit(commentChangedEvent, { id, replynum })
  }

  /** Without a reply it is about the comment itself. */
  async function remove(title: string, content: string, reply?: CommentRecord): Promise<boolean> {
    if (!(await queueModal({ title, content, confirmText: '删除' }))) return false
    try {
      const answer = await commentApi.deleteComment(placeOf(reply))
      if (!succeeded(answer)) toast(answer.message || '删除失败')
      return succeeded(answer)
    } catch (error) {
      toast(toUserErrorText(error, '删除失败'))
      return false
    }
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
      const { ok } = await toggleLike(comment, placeOf(reply))
      if (ok && !reply) emit(commentChangedEvent, { id, islike: comment.islike === 1 ? 1 : 0, prizenum: comment.prizenum })
    },
    async removeMain(): Promise<void> {
      if (!(await remove('删除评论', '确认删除该评论吗？'))) return
      emit(commentChangedEvent, { id, deleted: true })
      toast('删除成功')
      closing = setTimeout(close, closeAfter)
    },
    async removeReply(reply: CommentRecord): Promise<void> {
      if (!(await remove('删除回复', '确定删除这条回复？', reply))) return
      replies.drop(({ id: other }) => other === reply.id)
      countReplies(-1)
    },
  })
}
