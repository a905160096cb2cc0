import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { toast } from '@/kit/dialogs'
import { onPage } from '@/kit/pages'
import { roomTypeLevel, type RoomMode } from '@/services/play/room-mode'
import { buildDuelRows, type DuelRow } from '@/services/play/watching/duel-rows'
import { roomUrl } from '@/services/play/ways/room-args'
import { openRoomPage } from '@/services/play/ways/room-navigation'
import { createMatchController } from './room-objects'

/** Where games ran when somebody looked last: a page that opens keeps its size. */
const lively = new Set<RoomMode>()

/** The running games of a lobby, asked anew each time that its page is shown. */
export function useLiveGames(mode: RoomMode) {
  const controller = createMatchController(() => {})
  const state = shallowRef(controller.getState())
  const pulling = ref(false)

  controller.onStateChange((next) => {
    // Without rows it stands in their place.
    if (next.error && next.error !== state.value.error && next.tables.length > 0) toast(next.error)
    state.value = next
    if (next.tables.length > 0) lively.add(mode)
    else if (!next.loading) lively.delete(mode)
  })
  const refresh = () => controller.loadTables(mode === roomTypeLevel ? { type: 2 } : {})
  onPage({ onShow: () => void refresh() })
  const rows = computed(() => buildDuelRows(state.value.tables))

  return proxyRefs({
    rows,
    /** Nobody plays. It stays so until an answer says otherwise. */
    isQuiet: computed((before?: boolean): boolean => {
      const { loading, error } = state.value
      return loading ? (before ?? !lively.has(mode)) : !error && rows.value.length === 0
    }),
    loading: computed(() => state.value.loading),
    error: computed(() => state.value.error),
    refresh,
    pulling,
    async pull(): Promise<void> {
      pulling.value = true
      await refresh()
      pulling.value = false
    },
    /** `asBlack`: the board is seen from black's side. */
    watch: ({ roomID }: DuelRow, asBlack: boolean) => void openRoomPage(roomUrl({ mode, roomID, role: '3', ...(asBlack && { flip: '1' }) })),
  })
}
