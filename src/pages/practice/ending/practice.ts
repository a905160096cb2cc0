import { computed, onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import type { BoardPlay } from '@/board/board-play'
import type { Analysis } from '@/components/tree/analysis'
import type { TreeGame } from '@/components/tree/move-tree'
import { systemClock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import { endingProgress } from '@/page-services'
import { catalogPositionIndex, findCatalogEntryOf, nextCatalogEntry, pliesToMoves, type EndingCatalogEntry } from '@/rules/endings/catalog'
import { materialCodeOf, materialVsText } from '@/rules/endings/material-code'
import { formatPosition, parseStart } from '@/rules/position'
import { classifyPosition } from '@/rules/position-class'
import { readCatalogProgress, recordCatalogWin } from '@/services/practice/ending-progress'
import type { EndingSettle } from './EndingPracticeSettle.vue'

const settleDelayMs = 1200

interface Attempt {
  entry: EndingCatalogEntry
  fenIndex: number
}

/** The classic endings, played out with red against the best defence; `onNewGame` hears that another position is on the board. */
export function useEndingPractice(game: TreeGame, analysis: Analysis, play: Pick<BoardPlay, 'showGameTip'>, onNewGame: () => void) {
  const { tree } = game
  const { session } = analysis
  const attempt = shallowRef<Attempt | null>(null)
  /** Its last position; "" while it is played. */
  const endedIn = ref('')
  /** Its result has been shown. */
  const told = ref(false)
  const hintOpen = ref(false)
  const hintsUsed = ref(0)
  /** Moves to the mate from the start, as the ending database counts them; 0 until it has answered. */
  const bestSha = ref(0)
  const settle = shallowRef<EndingSettle | null>(null)
  const pickerOpen = ref(false)
  const progress = shallowRef(readCatalogProgress())
  /** The ends that the user has been told of: he may go back and come again. */
  const endingEndPlayed = new Set<string>()
  let stopWaiting = () => {}

  function reset(next: Attempt | null): void {
    stopWaiting()
    attempt.value = next
    settle.value = null
    endedIn.value = ''
    told.value = hintOpen.value = pickerOpen.value = false
    hintsUsed.value = bestSha.value = 0
  }

  function start(entry: EndingCatalogEntry, index: number): void {
    const fenIndex = catalogPositionIndex(entry, index)
    reset({ entry, fenIndex })
    endingEndPlayed.clear()
    onNewGame()
    tree.start(parseStart(entry.fens[fenIndex]?.fen))
    session.setAiSide('black')
    toast('电脑执黑', { ms: 1000 })
  }

  const bestText = computed(() => {
    if (!attempt.value) return ''
    const { entry, fenIndex } = attempt.value
    return `库最优 ${bestSha.value || pliesToMoves(entry.fens[fenIndex]?.dtm ?? 0)} 步杀`
  })

  /** As the ending database sees it; until it answers to a move, as before that. */
  const isWinGone = computed((before?: boolean): boolean => {
    const rows = analysis.endingRows
    if (game.state.stepIndex === 0) return false
    if (!rows.length) return before ?? false
    // Each row tells what it brings to whoever is to move.
    return game.state.position.side === 'red'
      ? !rows.some(({ resultText }) => resultText.endsWith('胜'))
      : !rows.every(({ resultText }) => resultText.endsWith('负'))
  })

  /** Whoever goes back from there plays on. */
  const isEnded = computed(() => endedIn.value !== '' && formatPosition(game.state.position) === endedIn.value)

  function end({ entry, fenIndex }: Attempt, isMate: boolean): void {
    const { stepIndex, position } = tree.getState()
    endedIn.value = formatPosition(position)
    const moves = Math.max(1, pliesToMoves(stepIndex))
    const win = position.side === 'black'
    const word = isMate ? '绝杀' : '困毙'
    const hints = hintsUsed.value ? ` · 用了 ${hintsUsed.value} 次提示` : ''
    const result = {
      win,
      title: entry.name,
      line1: win ? `${word}取胜，用了 ${moves} 回合` : `被${word}，共 ${moves} 回合`,
      line2: bestText.value + hints,
    }
    stopWaiting = systemClock.after(settleDelayMs, () => {
      settle.value = result
      told.value = true
    })
    if (win) void count(entry, moves, fenIndex)
  }

  async function count({ id }: EndingCatalogEntry, moves: number, fenIndex: number): Promise<void> {
    progress.value = recordCatalogWin(readCatalogProgress(), id, moves)
    await endingProgress.reportCatalogPass(id, moves, fenIndex)
    progress.value = readCatalogProgress()
  }

  session.onGameEnd(({ kind }) => {
    const key = formatPosition(tree.currentPosition())
    if (endingEndPlayed.has(key)) return
    endingEndPlayed.add(key)
    play.showGameTip(kind === 'checkmate' ? 'gameCheckmate' : 'gameStalemate')
    if (attempt.value && !endedIn.value) end(attempt.value, kind === 'checkmate')
  })
  onScopeDispose(() => stopWaiting())

  watch(() => game.state.stepIndex, () => void (hintOpen.value = false))
  watch(() => analysis.endingRows[0]?.sha ?? 0, (sha) => {
    if (attempt.value && !bestSha.value && game.state.stepIndex === 0) bestSha.value = sha
  })

  return proxyRefs({
    attempt,
    isEnded,
    /** And its result has been put away. */
    isOver: computed(() => isEnded.value && told.value && !settle.value),
    hintOpen,
    settle,
    pickerOpen,
    progress,
    start,
    bestText,
    /** How red wins, as long as he still can. */
    tip: computed(() => (isWinGone.value ? '现在已经赢不了了，退回几步再试试。' : attempt.value?.entry.tip ?? '')),
    roundText: computed(() => `第 ${Math.floor(game.state.stepIndex / 2) + 1} 回合`),
    /** What is practised, whatever is left of it; else what stands on the board, "" for more than an ending. */
    typeText: computed(() => {
      const { board } = game.state.position
      if (!attempt.value && classifyPosition(board).phase !== 'endgame') return ''
      const entry = attempt.value?.entry ?? findCatalogEntryOf(board)
      return entry ? `${entry.name} · ${entry.tag} · 云库红胜 ${Math.round(entry.stats.win)}%` : materialVsText(materialCodeOf(board))
    }),
    leave: () => reset(null),
    toggleHint(): void {
      hintOpen.value = !hintOpen.value
      if (hintOpen.value) hintsUsed.value++
    },
    again: () => attempt.value && start(attempt.value.entry, attempt.value.fenIndex),
    another: () => attempt.value && start(attempt.value.entry, attempt.value.fenIndex + 1),
    next: () => attempt.value && start(nextCatalogEntry(attempt.value.entry.id), 0),
  })
}
