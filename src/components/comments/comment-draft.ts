import { computed, proxyRefs, ref, shallowRef, type WritableComputedRef } from 'vue'
import { parseJsonText, record, textOf } from '@/core/json'
import type { NewComment } from '@/core/protocol/comments'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import type { CommentRecord } from '@/network/talk/comment-api'
import { toUserErrorText } from '@/network/user-error-text'
import { createSendId } from '@/utils/kept/send-id'
import { typedText } from '@/utils/kept/typed-text'
import { commentTalk, type Talk } from './talk'

export type CommentDraft = ReturnType<typeof useCommentDraft>

/** Whom an answer goes to. */
type Answered = Pick<CommentRecord, 'id' | 'nickname'>

interface DraftOptions {
  talk?: Talk
  /** Tells the field apart from all others of this talk. */
  field: string
  /** Where it goes; null: nowhere yet. */
  place(answered: Answered | null): Omit<NewComment, 'content' | 'uploadFile' | 'sendid'> | null
  /** What the user reads when it is refused without a word. */
  failure: string
  /** With the comment where the service answers it. */
  onPosted(place: Pick<NewComment, 'commentType' | 'commentId'>, comment: CommentRecord | null): void
}

/** What the user is about to say. It stays in its field until it has arrived. */
export function useCommentDraft({ talk = commentTalk, field, place, failure, onPosted }: DraftOptions) {
  const text = typedText(`${talk.name} ${field}`)
  const image = ref('')
  const answered = keptAnswered(`${talk.name} ${field}`, text.value !== '')
  const sending = ref(false)
  const sendId = createSendId()

  async function post(typed: string, picture: string, target: Answered | null): Promise<boolean> {
    const comment = place(target)
    if (!comment) {
      toast(failure)
      return false
    }
    const sendid = sendId.of(JSON.stringify([typed, picture, comment]))
    try {
      const reply = await talk.api().postComment({ ...comment, content: typed.trim(), sendid, ...(picture && { uploadFile: picture }) })
      if (!succeeded(reply)) {
        toast(reply.message || failure)
        return false
      }
      sendId.arrived()
      // A comment that appears at once says so itself.
      if (comment.commentType === 'reply') toast('回复成功')
      else if (!reply.data) toast('评论成功')
      onPosted(comment, reply.data)
      return true
    } catch (error) {
      toast(toUserErrorText(error))
      return false
    }
  }

  return proxyRefs({
    text,
    image,
    answered,
    sending,
    answer({ id, nickname }: Answered): void {
      answered.value = { id, nickname: nickname || '棋友' }
    },
    async send(): Promise<void> {
      const [typed, picture, target] = [text.value, image.value, answered.value]
      if (sending.value || !(typed.trim() || picture)) return
      sending.value = true
      try {
        if (!(await post(typed, picture, target))) return
        // What came in meanwhile is the next comment.
        if (text.value === typed) text.value = ''
        if (image.value === picture) image.value = ''
        if (answered.value === target) answered.value = null
      } finally {
        sending.value = false
      }
    },
  })
}

/** What was begun as an answer comes back as one. */
function keptAnswered(place: string, isBegun: boolean): WritableComputedRef<Answered | null> {
  const kept = typedText(`${place} answered`)
  // Nobody answers without a word: what is begun next is a comment of its own.
  if (!isBegun) kept.value = ''
  const { id, nickname } = record<Answered>(parseJsonText(kept.value))
  const answered = shallowRef(id ? { id: textOf(id), nickname: textOf(nickname) } : null)
  return computed({
    get: () => answered.value,
    set(next) {
      answered.value = next
      kept.value = next ? JSON.stringify(next) : ''
    },
  })
}
