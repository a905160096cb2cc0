import { onScopeDispose, proxyRefs, shallowRef, watch } from 'vue'
import { positive, record, textOf } from '@/core/json'
import type { CollectQuota } from '@/core/protocol/collections'
import { succeeded } from '@/core/protocol/result'
import { swrRead, swrWrite, userScopedKey } from '@/utils/kept/swr'
import { ensureSocketConnected, recordService } from '@/wiring'

/** A burst of changes is asked about once. */
const askAfter = 400

/** How much more the user may collect; read anew whenever `changes` does. */
export function useCollectQuota(changes: () => unknown) {
  const known = record(swrRead(userScopedKey('collectQuota'), Infinity))
  /** As it is shown; "" for whoever has no limit. */
  const quota = shallowRef({ chess: textOf(known.chess), fen: textOf(known.fen) })
  let timer: ReturnType<typeof setTimeout> | undefined

  async function load(): Promise<void> {
    const place = userScopedKey('collectQuota')
    try {
      await ensureSocketConnected()
      const reply = await recordService.dealCat({ type: 'quota' })
      const { limit, vip, chess, fen } = record<CollectQuota>(succeeded(reply) && reply.data)
      const isLimited = positive(limit) > 0 && positive(vip) !== 1
      quota.value = isLimited ? { chess: `棋谱收藏 ${positive(chess)}/${positive(limit)}`, fen: `局面收藏 ${positive(fen)}/${positive(limit)}` } : { chess: '', fen: '' }
      swrWrite(place, quota.value, { persist: true })
    } catch {
      // What was known may still hold.
    }
  }

  watch(changes, () => {
    clearTimeout(timer)
    timer = setTimeout(load, askAfter)
  })
  onScopeDispose(() => clearTimeout(timer))

  return proxyRefs({ quota, load })
}
