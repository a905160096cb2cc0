import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { useWhileSeen } from '@/components/while-seen'
import { toast } from '@/kit/dialogs'
import { onPage } from '@/kit/pages'
import { roomTypeLevel, type RoomMode } from '@/services/play/room-mode'
import { buildDuelRows, type DuelRow } from '@/services/play/watching/duel-rows'
import { roomUrl } from '@/services/play/ways/room-args'
import { openRoomPage } from '@/services/play/ways/room-navigation'
import { createMatchController } from './room-objects'

/** How many rows stood there when somebody looked last: a page that opens keeps its size. */
const seen = new Map<RoomMode, number>()
/** What a failure takes in their place. */
const errorRows = 2
const pollMs = 10_000

/** The running games of a lobby, kept up to date while its page is seen. */
export function useLiveGames(mode: RoomMode) {
  const controller = createMatchController(() => {})
  const state = shallowRef(controller.getState())
  const pulling = ref(false)
  /** The rows that have their place below the table; null while nobody knows. */
  const places = ref(seen.get(mode) ?? null)
  const rows = computed(() => buildDuelRows(state.value.tables))

  controller.onStateChange((next) => {
    // Without rows it stands in their place.
    if (next.error && next.error !== state.value.error && next.tables.length > 0) toast(next.error)
    state.value = next
    if (next.loading) return
    places.value = rows.value.length || (next.error ? errorRows : 0)
    if (!next.error) seen.set(mode, places.value)
  })
  const query = mode === roomTypeLevel ? { type: 2 as const } : {}
  const refresh = () => controller.loadTables(query)
  onPage({ onShow: () => void refresh() })
  useWhileSeen(pollMs, () => controller.updateTables(query))

  return proxyRefs({
    rows,
    places,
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
