import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { toast } from '@/kit/dialogs'
import type { Side } from '@/rules/board'
import type { MovePoints } from '@/rules/move-text'
import { formatPosition, type Position } from '@/rules/position'
import { isLive, type AiGameConfig, type AiGameState } from '@/services/ai/ai-game'
import { createAiGameController, type AiGameOptions } from './ai-game-parts'

/** A warning of the judge takes its time to read. */
const noticeMs = 2500

export type AiGame = ReturnType<typeof useAiGame>

/** The games that the user plays against the engine on one page, as `useBoardPlay` and the page's other features know them. */
export function useAiGame(options: AiGameOptions = {}) {
  const ctrl = createAiGameController(options)
  const state = shallowRef<AiGameState>(ctrl.getState())
  /** The user has turned the board. */
  const flipped = ref(false)

  ctrl.onStateChange((next) => void (state.value = next))
  ctrl.onNotice(({ message }) => toast(message, { ms: noticeMs }))
  ctrl.onBoardReset(({ reason }) => {
    if (reason === 'start') flipped.value = false
  })
  ctrl.bind()
  onScopeDispose(() => ctrl.destroy())

  const live = computed(() => isLive(state.value))

  return proxyRefs({
    ctrl,
    state,
    flipped,
    live,
    position: computed(() => formatPosition(state.value.position)),
    lastMove: computed(() => state.value.lastMove),
    turned: computed(() => (state.value.userSide === 'black') !== flipped.value),
    mover: computed((): Side | null => {
      const { thinking, position, userSide } = state.value
      return live.value && !thinking && position.side === userSide ? userSide : null
    }),
    /** What the engine is doing, for its place beside the board. */
    thinkingSuffix: computed(() => {
      const { phase, netStalled, thinkingSlow, thinking } = state.value
      if (phase === 'setup') return ' (准备中…)'
      if (phase !== 'playing') return ''
      if (netStalled) return ' (网络不稳定…)'
      if (thinkingSlow) return ' (网络缓慢…)'
      return thinking ? ' (思考中…)' : ''
    }),
    play: (move: MovePoints) => ctrl.userMove(move),
    retry(): void {
      if (ctrl.retryAiMove()) toast('正在重试…')
    },
    turnBoard(byHand: boolean): void {
      flipped.value = byHand
    },
    /** Shows the game that is about to begin. */
    announce({ userSide, levelRow }: AiGameConfig, position: Position): void {
      state.value = { ...ctrl.getState(), userSide, levelName: levelRow?.name ?? '', position }
    },
  })
}
