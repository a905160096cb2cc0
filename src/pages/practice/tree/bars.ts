import { computed, proxyRefs, ref, type Ref } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import type { Collect } from '@/components/records/collect'
import type { TreeSource } from '@/services/practice/opening-tree-session'
import { handoffToAnalyse } from '@/utils/handoff'
import { navigateBackOrHome, navigatePage } from '@/utils/navigation'
import { shareSheet } from '@/wiring'
import type { LessonSearch } from './lesson-search'
import type { OpeningTree } from './opening-tree'
import type { RootEdit } from './root-edit'

interface Parts {
  tree: OpeningTree
  source: TreeSource
  title: string
  edit: RootEdit
  lessons: LessonSearch
  positions: Collect
  turned: Ref<boolean>
}

/** The buttons below the board, and what they do. */
export function useTreeBars({ tree, source, title, edit, lessons, positions, turned }: Parts) {
  const { session } = tree
  const menuOpen = ref(false)
  const settingsOpen = ref(false)

  const steps = computed((): StepBarItem[] => {
    const { canPrev, activeIndex } = tree.state
    return [
      { key: 'menu', label: '菜单', icon: 'iconicon_xialacaidan' },
      { key: 'flip', label: '翻转', icon: 'iconshangxiafanzhuan' },
      { key: 'prev', label: '上一步', icon: 'iconcaret-left', disabled: !canPrev },
      { key: 'next', label: '下一步', icon: 'iconcaret-right', disabled: activeIndex < 0 },
      lessons.noun
        ? { key: 'searchLesson', label: `查找${lessons.noun}`, icon: 'icon-search' }
        : { key: 'settings', label: '设置', icon: 'iconshezhi' },
    ]
  })
  const stepActions: Record<string, () => void> = {
    menu: () => void (menuOpen.value = true),
    flip: () => void (turned.value = !turned.value),
    prev: () => void session.goPrev(),
    next: () => session.goNext(),
    searchLesson: lessons.searchHere,
    settings: () => void (settingsOpen.value = true),
  }

  function share(): void {
    shareSheet.shareWithFallback({ type: 'tree', ...source, name: title, fen: tree.position }, { title })
  }

  const menu = computed((): MenuItem[] => [
    { key: 'exit', name: '退出', icon: 'iconstep-backward' },
    { key: 'edit', name: '编辑棋盘', icon: 'iconbianji1' },
    { key: 'import', name: '导入局面', icon: 'icondaoru2' },
    { key: 'share', name: '分享局面', icon: 'iconfenxiang_2' },
    { key: 'collect', name: '收藏局面', icon: 'iconwodeshoucang3' },
    { key: 'fen', name: '输入FEN', icon: 'iconbeisu' },
    { key: 'analyse', name: 'AI分析', icon: 'iconqipu-o' },
    ...(tree.state.loadError ? [{ key: 'retry', name: '重试', icon: 'iconshuaxin' }] : []),
  ])
  const menuActions: Record<string, () => void> = {
    exit: () => void navigateBackOrHome(),
    edit: () => void edit.open(),
    import: () => void (edit.collectedOpen = true),
    share,
    collect: () => positions.start({ type: 'fen', fen: tree.position, reverse: turned.value }),
    fen: () => void (edit.fenOpen = true),
    analyse() {
      handoffToAnalyse({ fen: tree.position, flip: turned.value })
      void navigatePage('/pages/analyse/index')
    },
    retry: () => session.reload(),
  }

  return proxyRefs({
    steps: computed(() => (edit.editing ? edit.board.editStepBarItems : steps.value)),
    menu,
    menuOpen,
    settingsOpen,
    share,
    onStep(key: string): void {
      if (edit.editing) edit.board.dispatchEditStepBar(key)
      else stepActions[key]?.()
    },
    onMenu(key: string): void {
      menuOpen.value = false
      menuActions[key]?.()
    },
  })
}
