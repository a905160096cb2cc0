import { computed, proxyRefs, ref, watch } from 'vue'
import type { BoardArrow } from '@/board/board-view'
import { toast } from '@/kit/dialogs'
import type { Side } from '@/rules/board'
import { normalizeIccsMove, parseIccsMove } from '@/rules/move-text'
import type { AiGame } from './ai-game'

const colors: Record<Side, string> = { red: '#e52323', black: '#333333' }

/** Where hints are limited. */
interface Uses {
  allows(use: 'tips'): boolean
  count(use: 'tips'): void
}

interface Analysis {
  /** The best moves from the present position, as the engine writes them. */
  view: { readonly aiTipsStep: readonly string[] }
}

export type AiHint = ReturnType<typeof useAiHint>

/** The best move from the present position, as an arrow, for as long as the user is to move there. */
export function useAiHint(game: AiGame, analysis: Analysis, uses?: Uses) {
  /** Shown as soon as the engine knows one. */
  const wanted = ref(false)
  /** Whoever puts the hint away and takes it again pays once. */
  let paidFor = ''
  const move = computed(() => (wanted.value && game.mover ? parseIccsMove(normalizeIccsMove(analysis.view.aiTipsStep[0])) : null))

  watch(() => game.position, () => void (wanted.value = false))
  watch(() => move.value !== null, (shown) => {
    if (!shown || paidFor === game.position) return
    paidFor = game.position
    uses?.count('tips')
  })

  return proxyRefs({
    shown: computed(() => move.value !== null),
    halo: computed(() => move.value?.from ?? null),
    arrows: computed((): BoardArrow[] => (move.value && game.mover ? [{ ...move.value, color: colors[game.mover], label: '先' }] : [])),
    clear(): void {
      wanted.value = false
    },
    toggle(): void {
      if (move.value) wanted.value = false
      else if (!game.mover) toast('轮到你走棋时才能提示')
      else if (wanted.value || !uses || paidFor === game.position || uses.allows('tips')) {
        wanted.value = true
        if (!move.value) toast('正在分析，请稍候')
      }
    },
  })
}
