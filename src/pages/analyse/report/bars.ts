import { computed, proxyRefs, ref, type Ref } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import type { Collect } from '@/components/records/collect'
import { useAutoPlay } from '@/components/tree/auto-play'
import type { BranchForks } from '@/components/tree/branch-choice'
import type { TreeGame } from '@/components/tree/move-tree'
import { useTreeNavigation } from '@/components/tree/navigation'
import { toast } from '@/kit/dialogs'
import { onPage } from '@/kit/pages'
import { fenWithSideToMove } from '@/rules/tree/path-fens'
import { handoffToAnalyse } from '@/utils/handoff'
import { navigateBackOrHome, navigatePage } from '@/utils/navigation'
import { appDisplayName } from '@/utils/product'
import { shareSheet } from '@/wiring'
import type { BoardOwner } from './board-owner'
import type { ComparedLines } from './compared-lines'
import type { Exercises } from './exercises'
import type { Review } from './review'

interface Parts {
  game: TreeGame
  review: Review
  board: BoardOwner
  forks: BranchForks
  lines: ComparedLines
  exercises: Exercises
  collectPosition: Collect
  collectRecord: Collect
  turned: Ref<boolean>
  /** Of the reviewed record; 0 when only this device has the game. */
  chessid: Ref<number>
}

/** The buttons under the board, what opens from them, and what they do. */
export function useReportBars({ game, review, board, forks, lines, exercises, collectPosition, collectRecord, turned, chessid }: Parts) {
  const { tree } = game
  const menuOpen = ref(false)
  const auto = useAutoPlay(game, () => board.release(), 'wait')
  const navigation = useTreeNavigation(game, forks, {
    start: () => void (board.take('autoPlay', auto.stop) && auto.start()),
    stop: board.release,
  })
  // It ends with the page's time on screen, and gives the board back.
  onPage({ onHide: () => void (board.owner === 'autoPlay' && board.release()) })

  /** Where a line on the board stands, else the game, also under an exercise. */
  function currentFen(): string {
    const isLine = board.owner === 'line'
    return fenWithSideToMove(isLine ? lines.position : game.position, isLine ? lines.ply : game.state.stepIndex, tree.getOffSign())
  }

  const menuItem: StepBarItem = { key: 'menu', label: '菜单', icon: 'iconicon_xialacaidan' }

  const steps = computed((): StepBarItem[] => {
    const { ready, stepIndex, maxStep } = game.state
    const isBlocked = !ready || lines.playing
    return [
      menuItem,
      auto.playing
        ? { key: 'pause', label: '暂停', icon: 'iconpoweroff-circle-fill' }
        : { key: 'nav', label: '棋谱导航', icon: 'iconvideo-o', disabled: isBlocked },
      { key: 'prev', label: '上一步', icon: 'iconcaret-left', disabled: isBlocked || stepIndex <= 0 },
      { key: 'next', label: '下一步', icon: 'iconcaret-right', disabled: isBlocked || stepIndex >= maxStep },
      { key: 'analyse', label: '局面分析', icon: 'iconfenxi1', disabled: !ready || review.state.analysing },
    ]
  })

  const retrySteps = computed((): StepBarItem[] => {
    const { answer, active, list } = exercises
    const isSolved = answer?.judgement?.grade?.isCorrect === true
    return [
      menuItem,
      { key: 'hint', label: '提示', icon: 'icontishi', disabled: answer !== null },
      { key: 'answer', label: '答案', icon: 'iconyuechi', disabled: answer !== null },
      isSolved
        ? { key: 'more', label: '下一个', icon: 'iconxiayige', disabled: active === list.length - 1 }
        : { key: 'redo', label: '重试', icon: 'iconreload', disabled: !answer || answer.judging },
    ]
  })

  const stepActions: Record<string, () => void> = {
    menu() {
      if (auto.playing) board.release()
      menuOpen.value = true
    },
    pause: board.release,
    nav: () => void (navigation.open = true),
    prev() {
      board.release()
      tree.prev()
    },
    next() {
      board.release()
      forks.tryNext()
    },
    analyse() {
      handoffToAnalyse({ fen: currentFen(), flip: turned.value })
      void navigatePage('/pages/analyse/index')
    },
    hint: exercises.toggleHint,
    answer: exercises.showAnswer,
    more: exercises.next,
    redo: exercises.redo,
  }

  const menu = computed((): MenuItem[] => [
    { key: 'exit', name: '退出', icon: 'iconstep-backward' },
    { key: 'flip', name: '翻转', icon: 'iconshangxiafanzhuan' },
    { key: 'collectFen', name: '收藏局面', icon: 'iconwodeshoucang3' },
    { key: 'collectChess', name: '收藏棋谱', icon: 'iconfavorite', disabled: !chessid.value },
    { key: 'share', name: '分享棋谱', icon: 'iconfenxiang_2' },
  ])
  const menuActions: Record<string, () => void> = {
    exit: () => void navigateBackOrHome(),
    flip: () => void (turned.value = !turned.value),
    collectFen: () => collectPosition.start({ type: 'fen', fen: currentFen(), reverse: turned.value }),
    collectChess: () => collectRecord.start({ type: 'chess', id: `${chessid.value}` }),
    share() {
      shareSheet.shareWithFallback({ type: 'analyse', ...(chessid.value && { chessid: chessid.value }) }, { title: `${appDisplayName} · AI 复盘` })
    },
  }

  return proxyRefs({
    menuOpen,
    menu,
    navigation,
    steps: computed(() => (board.owner === 'exercise' ? retrySteps.value : steps.value)),
    onStep: (key: string) => stepActions[key]?.(),
    onMenu(key: string): void {
      menuOpen.value = false
      menuActions[key]?.()
    },
    onChart(step: number): void {
      if (review.state.analysing) toast('局势图加载中，请稍后')
      else tree.jumpTo(step)
    },
  })
}
