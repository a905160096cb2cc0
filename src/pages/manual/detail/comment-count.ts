import { ref, watch, type Ref } from 'vue'
import { numberOf } from '@/core/json'
import { succeeded } from '@/core/protocol/result'
import { onPage } from '@/kit/pages'
import { api } from '@/wiring'

export const commentPage = '/pages/manual/comment'

/** How many comments a record has, also when the user comes back from writing one. */
export function useCommentCount(chessid: () => string): Ref<number> {
  const count = ref(0)

  async function refresh(): Promise<void> {
    const id = chessid()
    if (!id) return
    const reply = await api.callApi('comment', 'countComment', { id }).catch(() => null)
    if (reply && succeeded(reply) && id === chessid()) count.value = numberOf(reply.message)
  }

  onPage({ onShow: () => void refresh() })
  watch(chessid, refresh)
  return count
}
