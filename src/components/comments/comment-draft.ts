import { proxyRefs, ref, shallowRef } from 'vue'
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
  const answered = shallowRef<Answered | null>(null)
  const sending = ref(false)
  const sendId = createSendId()

  async function post(typed: string, picture: string, target: Answered | null): Promise<boolean> {
    const comment = place(target)
    if (!comment) return false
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
