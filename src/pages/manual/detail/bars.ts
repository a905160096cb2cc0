import { computed, proxyRefs, ref, type Ref } from 'vue'
import type { CenterToast } from '@/board/center-toast'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import type { Collect } from '@/components/records/collect'
import { useAutoPlay } from '@/components/tree/auto-play'
import type { BranchForks } from '@/components/tree/branch-choice'
import type { TreeGame } from '@/components/tree/move-tree'
import { useTreeNavigation } from '@/components/tree/navigation'
import type { Notes } from '@/components/tree/notes'
import { copyText } from '@/kit/clipboard'
import { toast } from '@/kit/dialogs'
import { fenWithSideToMove } from '@/rules/tree/path-fens'
import { featureFlags } from '@/utils/feature-flags'
import { handoffToAnalyse, handoffToReport } from '@/utils/handoff'
import { navigatePage } from '@/utils/navigation'
import type { DetailRecord } from './record'
import type { DetailSaving } from './saving'

interface Parts {
  game: TreeGame
  forks: BranchForks
  notes: Notes
  record: DetailRecord
  saving: DetailSaving
  positions: Collect
  records: Collect
  centerToast: CenterToast
  turned: Ref<boolean>
}

/** The buttons below the board, and what they do. */
export function useDetailBars({ game, forks, notes, record, saving, positions, records, centerToast, turned }: Parts) {
  const { tree } = game
  const menuOpen = ref(false)

  const sayEnd = () => centerToast.say('播放结束')
  const auto = useAutoPlay(game, sayEnd)
  const navigation = useTreeNavigation(game, forks, {
    stop: auto.stop,
    start() {
      if (auto.start()) centerToast.say('开始自动播放')
    },
  })

  const fenOnScreen = () => fenWithSideToMove(game.position, game.state.stepIndex, tree.getOffSign())

  const steps = computed((): StepBarItem[] => {
    const { ready, stepIndex, maxStep } = game.state
    return [
      { key: 'menu', label: '菜单', icon: 'iconicon_xialacaidan', disabled: !ready },
      auto.playing
        ? { key: 'nav', label: '暂停', icon: 'iconpoweroff-circle-fill' }
        : { key: 'nav', label: '棋谱导航', icon: 'iconvideo-o', disabled: !ready },
      { key: 'prev', label: '上一步', icon: 'iconcaret-left', disabled: !ready || stepIndex <= 0 },
      { key: 'next', label: '下一步', icon: 'iconcaret-right', disabled: !ready || stepIndex >= maxStep },
      { key: 'report', label: 'AI复盘', icon: 'iconfenxi1', disabled: !ready },
    ]
  })
  const stepActions: Record<string, () => void> = {
    menu: () => void (menuOpen.value = true),
    prev: () => void tree.prev(),
    next: () => void forks.tryNext(),
    report() {
      handoffToReport({ kind: 'chessid', chessid: Number(record.chessid), mySide: record.mySide })
      void navigatePage('/pages/analyse/report')
    },
  }

  const menu = computed((): MenuItem[] => [
    { key: 'exit', name: '退出', icon: 'iconstep-backward' },
    { key: 'flip', name: '翻转', icon: 'iconshangxiafanzhuan' },
    { key: 'save', name: '保存棋谱', icon: 'iconshangla-copy1', disabled: !record.save.changed },
    { key: 'note', name: '注释', icon: 'iconqipu-o' },
    { key: 'collectChess', name: '收藏棋谱', icon: 'iconfavorite' },
    { key: 'collectFen', name: '收藏局面', icon: 'iconwodeshoucang3' },
    { key: 'analyse', name: '局面分析', icon: 'iconfenxi1' },
    ...(featureFlags.practice ? [{ key: 'exportRecord', name: '导出棋谱', icon: 'iconxiazai1' }] : []),
    { key: 'copyFen', name: '复制FEN', icon: 'icon-copy' },
    ...(record.canEdit ? [{ key: 'swapColors', name: '红黑互换', icon: 'icon-arrows-exchange' }] : []),
  ])
  const menuActions: Record<string, () => void> = {
    exit: () => void saving.leave(),
    flip: () => void (turned.value = !turned.value),
    save: () => void saving.keep(),
    note: notes.write,
    collectChess: () => records.start({ type: 'chess', id: record.chessid }),
    collectFen: () => positions.start({ type: 'fen', fen: fenOnScreen(), reverse: turned.value }),
    analyse() {
      handoffToAnalyse({ fen: fenOnScreen(), flip: turned.value })
      void navigatePage('/pages/analyse/index')
    },
    exportRecord: () => void record.exportText(),
    copyFen: async () => toast((await copyText(fenOnScreen())) ? 'FEN已复制' : '复制失败，请重试'),
    swapColors: () => void saving.swapColors(),
  }

  return proxyRefs({
    steps,
    menu,
    menuOpen,
    navigation,
    onStep(key: string): void {
      const { playing } = auto
      auto.stop()
      if (key !== 'nav') stepActions[key]?.()
      else if (playing) sayEnd()
      else navigation.open = true
    },
    onMenu(key: string): void {
      menuOpen.value = false
      menuActions[key]?.()
    },
  })
}
