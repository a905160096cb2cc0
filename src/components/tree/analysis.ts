import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import type { BoardArrow } from '@/board/board-view'
import { systemClock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import { connectionUiState } from '@/network/connection/connection-state'
import { otherSide } from '@/rules/board'
import { parseMoveCoords } from '@/rules/move-text'
import { AnalysisSession } from '@/services/analysis/analysis-session'
import { subscribeLineBack } from '@/utils/line-back'
import { trackEvent } from '@/utils/usage/track'
import { connectionManager, engineService, ensureSocketConnected } from '@/wiring'
import type { TreeGame } from './move-tree'

/** Results may come many times a second. */
const refreshMs = 200

const sideColors = { red: '#e52323', black: '#333333' }

export type Analysis = ReturnType<typeof useAnalysis>

/** What engines and libraries know about the position on screen; it begins when the game is loaded. */
export function useAnalysis(game: TreeGame) {
  const session = new AnalysisSession({
    tree: game.tree,
    clock: systemClock,
    game: engineService,
    isConnected: () => connectionManager.isReady() && connectionManager.isEntered(),
    ensureConnected: ensureSocketConnected,
    isOffline: () => connectionUiState.offline,
    track: trackEvent,
    aiMoveMinDelayMs: 600,
  })
  const state = shallowRef(session.getState())
  /** Raised when nodes have other data. */
  const revision = ref(0)
  let isResting = false
  let hasNews = false
  let stopTimer = () => {}

  function refresh(): void {
    hasNews = isResting && !isAwaited()
    if (hasNews) return
    stopTimer()
    revision.value += 1
    isResting = true
    stopTimer = systemClock.after(refreshMs, () => {
      isResting = false
      if (hasNews) refresh()
    })
  }

  /** The first rows of a position are shown at once. */
  function isAwaited(): boolean {
    return engineRows.value.length === 0 && Boolean(session.currentNode()?.computerDetail.length)
  }

  session.onStateChange((next) => void (state.value = next))
  session.onNodeData(refresh)
  session.onNotice(({ message }) => toast(message))
  onScopeDispose(subscribeLineBack(() => session.resume()))
  onScopeDispose(() => {
    stopTimer()
    session.destroy()
  })

  /** For values that are read anew with each position and its results. */
  function currentNode() {
    void revision.value
    void game.state
    return session.currentNode()
  }
  const engineRows = computed(() => currentNode()?.computerDetail ?? [])
  const openingRows = computed(() => currentNode()?.openbookDetail ?? [])
  const endingRows = computed(() => currentNode()?.chessdbDetail ?? [])
  const tipsStep = computed(() => currentNode()?.tipsStep ?? [])

  return proxyRefs({
    session,
    state,
    revision,
    engineRows,
    openingRows,
    endingRows,
    /** The rows on screen are none, or those of another library. */
    awaitsLibrary: computed(() => state.value.loading && currentNode()?.libKind !== state.value.libraryKind),
    evalScore: computed(() => currentNode()?.score ?? null),
    canAttack: computed(() => tipsStep.value.length > 0),
    /** The library's move, else the engine's and the answer to it. */
    arrows: computed((): BoardArrow[] => {
      const book = openingRows.value.find(({ isFollowed }) => isFollowed) ?? endingRows.value[0]
      if (book) return arrowOf(book.step4, '官', '#644227')
      const { side } = game.state.position
      const [first, second] = tipsStep.value
      return [
        ...arrowOf(first, '先', sideColors[side]),
        ...arrowOf(second, '后', sideColors[otherSide(side)]),
      ]
    }),
  })
}

function arrowOf(step: string | undefined, label: string, color: string): BoardArrow[] {
  const move = parseMoveCoords(step)
  return move ? [{ ...move, label, color }] : []
}
