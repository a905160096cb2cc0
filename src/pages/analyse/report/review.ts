import { computed, onScopeDispose, proxyRefs, shallowRef } from 'vue'
import { useReload } from '@/components/reload'
import type { TreeGame } from '@/components/tree/move-tree'
import { systemClock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import { onPage, usePage } from '@/kit/pages'
import { subscribeResumed } from '@/network/connection/resumed'
import { treeChart } from '@/rules/analysis/situation-chart'
import { ReviewSession } from '@/services/analysis/review-session'
import type { ReportHandoff } from '@/utils/handoff'
import { isTopPage, navigateBackOrHome } from '@/utils/navigation'
import { engineService, ensureSocketConnected, recordService } from '@/wiring'
import type { BoardOwner } from './board-owner'

export type Review = ReturnType<typeof useReview>

/** Leaves time to read why. */
const leaveMs = 600

/** What the engine makes of a finished game. It works while the page is shown, and goes on when it is shown again. */
export function useReview(game: TreeGame, board: BoardOwner) {
  const page = usePage()
  const session = new ReviewSession({
    tree: game.tree,
    clock: systemClock,
    game: engineService,
    records: recordService,
    ensureConnected: ensureSocketConnected,
  })
  const state = shallowRef(session.getState())
  let isShown = false
  /** Also after a first report, when the user has asked for what was missing in it. */
  let isUnfinished = true

  session.onStateChange((next) => {
    state.value = next
    board.follow(next)
  })
  session.onNotice(({ message }) => toast(message))
  session.onDone(({ failedCount }) => {
    isUnfinished = false
    game.tree.jumpTo(game.state.maxStep)
    toast(failedCount ? `分析完成（${failedCount} 手失败）` : '分析完成')
  })
  onScopeDispose(subscribeResumed(() => session.resume()))
  onScopeDispose(() => session.destroy())

  function goOn(): void {
    if (isShown && isUnfinished) void session.run()
  }

  onPage({
    onShow() {
      isShown = true
      goOn()
    },
    onHide() {
      isShown = false
      session.abort()
    },
  })

  /** For values that are read anew with each position and score. */
  function current(): ReviewSession {
    void state.value
    void game.state
    return session
  }

  /** The step that is spoken of: while a run goes on, the last one that has a score. */
  const step = computed(() => {
    const { stepIndex } = game.state
    if (!state.value.analysing) return stepIndex
    return current().line().slice(0, stepIndex + 1).reduce((last, { score }, index) => (score === null ? last : index), 0)
  })

  const canRetry = computed(() => state.value.done && !state.value.analysing && state.value.failedCount > 0)

  /** Asks again for what has failed. */
  function retry(): void {
    isUnfinished = true
    goOn()
  }
  // It would take the board from whoever uses it.
  useReload(retry, () => canRetry.value && board.owner === 'game')

  return proxyRefs({
    session,
    state,
    game: computed(() => current().getGame()),
    report: computed(() => current().getReport()),
    retryLists: computed(() => current().getRetryLists()),
    step,
    compare: computed(() => current().compareAt(step.value)),
    chart: computed(() => {
      const { canIndex = 0 } = current().getReport() ?? {}
      const chart = game.state.ready ? treeChart(game.tree, { mainLineOnly: session.isMainLineOnly(), endGameAt: canIndex }) : null
      const faults = Object.values(session.getRetryLists()).flat().flatMap(({ id, grade }) => (grade ? [{ ply: id + 1, color: grade.color }] : []))
      return chart && { ...chart, faults }
    }),
    title: computed(() => {
      const { analysing, progressDone, progressTotal, failedCount } = state.value
      if (analysing) return `AI复盘（分析中 ${progressDone}/${progressTotal}）`
      return canRetry.value ? `AI复盘（${failedCount} 手分析失败，点击重试）` : 'AI复盘'
    }),
    async start(handoff: ReportHandoff | null): Promise<void> {
      if (handoff && (await session.load(handoff))) return goOn()
      if (!handoff) toast('复盘载荷缺失')
      systemClock.after(leaveMs, () => void (isTopPage(page) && navigateBackOrHome()))
    },
    canRetry,
    retry,
  })
}
