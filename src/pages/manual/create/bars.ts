import { computed, proxyRefs, ref, type Ref } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import type { Collect } from '@/components/records/collect'
import { useAutoPlay } from '@/components/tree/auto-play'
import type { BranchForks } from '@/components/tree/branch-choice'
import type { TreeGame } from '@/components/tree/move-tree'
import { useTreeNavigation } from '@/components/tree/navigation'
import type { Notes } from '@/components/tree/notes'
import { fenWithSideToMove } from '@/rules/tree/path-fens'
import { appDisplayName } from '@/utils/product'
import { shareSheet } from '@/wiring'
import type { CreateSaving } from './saving'
import type { RecordSetup } from './setup'

interface Parts {
  game: TreeGame
  forks: BranchForks
  notes: Notes
  setup: RecordSetup
  saving: CreateSaving
  positions: Collect
  turned: Ref<boolean>
}

/** The buttons below the board, and what they do. */
export function useCreateBars({ game, forks, notes, setup, saving, positions, turned }: Parts) {
  const { tree } = game
  const menuOpen = ref(false)
  const auto = useAutoPlay(game)
  const navigation = useTreeNavigation(game, forks, auto)

  const fenOnScreen = () => fenWithSideToMove(game.position, game.state.stepIndex, tree.getOffSign())

  const steps = computed((): StepBarItem[] => {
    const { stepIndex, maxStep } = game.state
    return [
      { key: 'menu', label: '菜单', icon: 'iconicon_xialacaidan' },
      auto.playing ? { key: 'nav', label: '暂停', icon: 'iconpoweroff-circle-fill' } : { key: 'nav', label: '棋谱导航', icon: 'iconvideo-o' },
      stepIndex > 0 ? { key: 'regret', label: '删除招法', icon: 'icon-trash' } : { key: 'regret', label: '设置局面', icon: 'iconbianji1' },
      { key: 'prev', label: '上一步', icon: 'iconcaret-left', disabled: stepIndex <= 0 },
      { key: 'next', label: '下一步', icon: 'iconcaret-right', disabled: stepIndex >= maxStep },
    ]
  })
  const stepActions: Record<string, () => void> = {
    menu: () => void (menuOpen.value = true),
    regret: () => void (tree.regret() || (setup.open = true)),
    prev: () => void tree.prev(),
    next: () => void forks.tryNext(),
  }

  const menu = computed((): MenuItem[] => [
    { key: 'exit', name: '退出', icon: 'iconstep-backward' },
    { key: 'flip', name: '翻转', icon: 'iconshangxiafanzhuan' },
    { key: 'save', name: '保存', icon: 'iconshangla-copy1', disabled: game.state.maxStep === 0 },
    { key: 'share', name: '分享', icon: 'iconfenxiang_2' },
    { key: 'tag', name: '编辑标签', icon: 'icon-tag' },
    { key: 'collect', name: '收藏局面', icon: 'iconwodeshoucang3' },
    { key: 'note', name: '注释', icon: 'iconqipu-o' },
  ])
  const menuActions: Record<string, () => void> = {
    exit: () => void saving.leave(),
    flip: () => void (turned.value = !turned.value),
    save: saving.keep,
    share: () => shareSheet.shareWithFallback({ type: 'analyse', fen: fenOnScreen() }, { title: `${appDisplayName} · 摆棋` }),
    tag: saving.editTags,
    collect: () => positions.start({ type: 'fen', fen: fenOnScreen(), reverse: turned.value }),
    note: notes.write,
  }

  return proxyRefs({
    steps: computed(() => (setup.editing ? setup.board.editStepBarItems : steps.value)),
    menu,
    menuOpen,
    navigation,
    onStep(key: string): void {
      if (setup.editing) return setup.board.dispatchEditStepBar(key)
      const { playing } = auto
      auto.stop()
      if (key !== 'nav') stepActions[key]?.()
      else if (!playing) navigation.open = true
    },
    onMenu(key: string): void {
      menuOpen.value = false
      menuActions[key]?.()
    },
  })
}
