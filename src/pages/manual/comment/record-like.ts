/*
 * Keeps one record's like flag and like count in step with the server. Loading sets both from one
 * pair of requests, so a failure of either leaves both as they were.
 */
import { proxyRefs, ref } from 'vue'
import { toast } from '@/kit/dialogs'
import { commentApi } from '@/page-services'
import { requireLogin } from '@/wiring'

/** Whether the user likes the record, and how many do. */
export function useRecordLike(chessid: string) {
  const liked = ref(false)
  const count = ref(0)
  // Set while a toggle waits for its answer, so a second tap can't count the same like twice.
  let busy = false

  return proxyRefs({
    liked,
    count,
    async load(): Promise<void> {
      try {
        const known = await Promise.all([commentApi.fetchRecordLiked(chessid), commentApi.fetchRecordLikeCount(chessid)])
        ;[liked.value, count.value] = known
      } catch {
        // It only decorates: the comments say what is wrong.
      }
    },
    async toggle(): Promise<void> {
      if (!requireLogin() || busy || !chessid) return
      busy = true
      try {
        const now = await commentApi.toggleRecordLike(chessid)
        if (now === null) return toast('操作失败')
        liked.value = now
        // Moved by one and not fetched again: a like takes 4 to 5, and one taken back at 0 stays
        // 0.
        count.value = Math.max(0, count.value + (now ? 1 : -1))
      } catch {
        toast('网络异常')
      } finally {
        busy = false
      }
    },
  })
}
