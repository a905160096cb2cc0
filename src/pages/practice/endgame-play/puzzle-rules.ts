import { computed, proxyRefs, ref } from 'vue'
import type { AiGame } from '@/components/play/ai-game'
import { toast } from '@/kit/dialogs'
import { nextCheck } from '@/rules/endings/check-chain'
import { judgePuzzleMove, puzzleModeText, resolvePuzzleMode, userMoveCount } from '@/rules/endings/puzzle'
import { aiOpponentName } from '@/services/ai/ai-levels'
import { isLive, type AiGameState } from '@/services/ai/ai-game'
import { buildLocalSettleView, type LocalGame, type LocalSettle, type SettlePlayer } from '@/services/play/result/settle-view'
import { hasChainMateSolution, type EndgameRow } from '../endgame-tables/endgame-table'

const failureMs = 1000
const fallbackTexts = { noChain: '本关无连将解，按限步进行', deepMate: '本关为深杀，按自由模式进行' }

interface Neighbours {
  /** The level that is played. */
  level(): EndgameRow | undefined
  me: SettlePlayer
  clearHint(): void
  /** Shows a result when the board has been seen for a moment. */
  scheduleSettle(settle: LocalSettle): void
}

interface Game {
  readonly state: AiGameState
  ctrl: Pick<AiGame['ctrl'], 'onStateChange' | 'onBoardReset'>
}

/** The user has to mate within the moves of the level, and give check with each of them. A broken rule seals the board until it is reset. */
export function usePuzzleRules(game: Game, { level, me, clearHint, scheduleSettle }: Neighbours) {
  /** Why the run has failed; "" while it stands. */
  const failure = ref('')
  /** The result of a failed run waits for the computer's answer: nothing moves behind it. */
  let awaited: LocalSettle | null = null
  const puzzle = computed(() => {
    const row = level()
    return resolvePuzzleMode(Number(row?.[1]), row !== undefined && hasChainMateSolution(row))
  })
  const modeText = computed(() => puzzleModeText(puzzle.value))
  const movesLeft = computed(() => Math.max(0, puzzle.value.target - userMoveCount(game.state.moves)))
  const settleLabel = computed(() => ['残局闯关', modeText.value].filter(Boolean).join('·'))

  function settleView(userWin: boolean | null, reason: string, { movesIndex, levelName }: AiGameState) {
    const view: LocalGame = {
      userWin, reason, movesIndex, levelName, userIsRed: true, endingMode: true, modeLabel: settleLabel.value, lossRematchKind: 'retry',
      me, opponent: { nickname: aiOpponentName, rankText: levelName || 'AI' },
    }
    return buildLocalSettleView(view)
  }

  function judge(state: AiGameState): void {
    const hasAnswer = state.position.side === state.userSide || state.netStalled
    if (awaited && hasAnswer && isLive(state)) scheduleSettle(awaited)
    if (hasAnswer) awaited = null
    // A move that mates has ended the game in the same change: it never comes here.
    const isUsersMove = isLive(state) && state.movesIndex > 0 && state.position.side !== state.userSide
    if (failure.value || !isUsersMove) return
    const { moves, position } = state
    const verdict = judgePuzzleMove(puzzle.value, { moves, after: position })
    if (verdict.kind === 'continue') return
    failure.value = verdict.reason
    clearHint()
    toast(`挑战失败：${verdict.reason}`, { ms: failureMs })
    awaited = settleView(false, verdict.reason, state).settle
  }

  game.ctrl.onStateChange(judge)
  game.ctrl.onBoardReset(() => {
    failure.value = ''
    awaited = null
  })

  return proxyRefs({
    sealed: computed(() => failure.value !== ''),
    modeText,
    /** What is asked, and how many moves are left for it; or what has gone wrong. */
    titleSuffix: computed(() => failure.value || (modeText.value && movesLeft.value ? `${modeText.value} · 剩 ${movesLeft.value} 着` : modeText.value)),
    /** The next move for a level of checks, where an engine might find a quiet one as good; "" when it can't be solved any more. */
    nextCheck: computed(() => (puzzle.value.mode === 'chainMate' ? nextCheck(game.state.position, movesLeft.value) : '')),
    /** The result of a game that has come to its own end. */
    settleView,
    noticeFallback(): void {
      const { fallback } = puzzle.value
      if (fallback) toast(fallbackTexts[fallback])
    },
  })
}
