import type { CommentRecord } from '@/network/talk/comment-api'

type Liked = Pick<CommentRecord, 'islike' | 'prizenum'>

interface Answer {
  ok: boolean
  liked: boolean
  message: string
}

/** What is being asked about: a second tap waits for the answer to the first. */
const asked = new WeakSet<Liked>()

function show(item: Liked, liked: boolean): void {
  if ((item.islike === 1) === liked) return
  item.islike = liked ? 1 : 0
  item.prizenum = Math.max(0, item.prizenum + (liked ? 1 : -1))
}

/** Shows the change at once; what the service says of it counts. Without its consent all is as before, and `message` may say why. */
export async function toggleLike(item: Liked, send: (wanted: boolean) => Promise<Answer>): Promise<{ ok: boolean; message: string }> {
  let held = item.islike === 1
  show(item, !held)
  if (asked.has(item)) return { ok: true, message: '' }
  asked.add(item)
  try {
    for (;;) {
      const wanted = item.islike === 1
      const reply = await send(wanted).catch(() => ({ ok: false, liked: false, message: '' }))
      if (reply.ok) held = reply.liked
      const changedHisMind = (item.islike === 1) !== wanted
      if (reply.ok && changedHisMind && held === wanted) continue
      show(item, held)
      return reply
    }
  } finally {
    asked.delete(item)
  }
}
