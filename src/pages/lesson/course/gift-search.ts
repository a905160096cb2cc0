import { onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import { Newest } from '@/core/late'
import type { GiftMember } from '@/network/lessons/lesson-api'
import { toUserErrorText } from '@/network/user-error-text'

/** So long after the last key. */
const typedMs = 350

/** Finds whom a lesson may be given to by the uid that is typed: what is shown always belongs to it. */
export function useGiftSearch(search: (uid: string) => Promise<GiftMember[]>) {
  const uid = ref('')
  const members = shallowRef<readonly GiftMember[]>([])
  /** What the user reads when there is nobody. */
  const failure = ref('')
  const newest = new Newest()
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => {
    newest.cancel()
    clearTimeout(timer)
  })

  watch(uid, () => {
    clearTimeout(timer)
    const isNewest = newest.begin()
    const wanted = uid.value.trim()
    members.value = []
    failure.value = ''
    if (!wanted) return
    timer = setTimeout(async () => {
      try {
        const found = await search(wanted)
        if (!isNewest()) return
        members.value = found
        if (!found.length) failure.value = '未找到该 uid 的棋友'
      } catch (error) {
        if (isNewest()) failure.value = toUserErrorText(error)
      }
    }, typedMs)
  }, { flush: 'sync' })

  return proxyRefs({ uid, members, failure })
}
