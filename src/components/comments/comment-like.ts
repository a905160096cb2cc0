import type { CommentPlace } from '@/core/protocol/comments'
import type { CommentRecord } from '@/network/comment-api'
import { commentApi } from '@/wiring'

type Liked = Pick<CommentRecord, 'islike' | 'prizenum'>

function show(comment: Liked, liked: boolean): void {
  if ((comment.islike === 1) === liked) return
  comment.islike = liked ? 1 : 0
  comment.prizenum = Math.max(0, comment.prizenum + (liked ? 1 : -1))
}

/** Shows the change at once; what the service says of it counts. Without its consent all is as before, and `message` may say why. */
export async function toggleLike(comment: Liked, place: CommentPlace): Promise<{ ok: boolean; message: string }> {
  const wanted = comment.islike === 0
  show(comment, wanted)
  const reply = await commentApi.toggleCommentLike(place).catch(() => ({ ok: false, liked: false, message: '' }))
  show(comment, reply.ok ? reply.liked : !wanted)
  return reply
}
