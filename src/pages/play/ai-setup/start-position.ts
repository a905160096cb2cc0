import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { isPlainObject, record, type PlainObject } from '@/core/json'
import { toast } from '@/kit/dialogs'
import { normalizeFenText } from '@/rules/position-text'
import { takeEditedFen } from '@/services/ai/edited-fen'
import { navigatePage } from '@/utils/navigation'
import { computerApi } from '@/wiring'

/** The category whose positions the user sets up himself. */
const ownCategory = '开局'

interface StartOption {
  name: string
  run(): void
}

/** Where the game begins: the standard start, a position of the server's categories, or one of the user's own. */
export function useStartPosition() {
  const categories = shallowRef<PlainObject>({})
  /** "" is the standard start. */
  const fen = ref('')
  /** Category and option that it comes from. */
  const chosen = shallowRef<{ category: string; label: string } | null>(null)
  const sheetOpen = ref(false)
  const sheetCategory = ref('')
  const fenInputOpen = ref(false)
  const collectedOpen = ref(false)

  function choose(position: string, category: string, label: string): void {
    fen.value = position
    chosen.value = position ? { category, label } : null
  }

  const sheetItems = computed((): StartOption[] => {
    const category = sheetCategory.value
    if (category !== ownCategory) {
      const { names, fenOf } = optionsOf(categories.value[category])
      return names.map((name) => ({ name, run: () => choose(fenOf(name), category, name) }))
    }
    return [
      { name: '导入局面', run: () => void (collectedOpen.value = true) },
      { name: '输入FEN', run: () => void (fenInputOpen.value = true) },
      { name: '编辑局面', run: () => edit(fen.value) },
      ...(fen.value ? [{ name: '清空局面', run: () => choose('', ownCategory, '') }] : []),
    ]
  })

  return proxyRefs({
    fen,
    sheetOpen,
    sheetCategory,
    sheetItems,
    fenInputOpen,
    collectedOpen,
    categoryNames: computed(() => Object.keys(categories.value)),
    labelOf: (category: string) => (chosen.value?.category === category && chosen.value.label) || '请选择',
    async load(): Promise<void> {
      categories.value = await computerApi.loadRobotLayout()
    },
    openSheet(category: string): void {
      sheetCategory.value = category
      sheetOpen.value = true
    },
    take(option: StartOption): void {
      sheetOpen.value = false
      option.run()
    },
    onFenSubmit(text: string): void {
      const position = normalizeFenText(text)
      if (!position) return toast('fen数据不合法')
      fenInputOpen.value = false
      edit(position)
    },
    pickCollected(text: string, reverse: boolean): void {
      collectedOpen.value = false
      const position = normalizeFenText(text)
      if (position) edit(position, reverse)
      else toast('当前FEN不合法')
    },
    /** What the editor has left. */
    readEditedFen(): void {
      const edited = takeEditedFen()
      if (edited) choose(edited, ownCategory, '编辑局面')
    },
  })
}

function edit(fen: string, turned = false): void {
  void navigatePage(`/pages/play/ai-fen-edit${fen && `?fen=${encodeURIComponent(fen)}${turned ? '&reverse=1' : ''}`}`)
}

function optionsOf(category: unknown): { names: string[]; fenOf(name: string): string } {
  const { actions, list } = record(category)
  const positions = record(list)
  const names = Array.isArray(actions) ? actions.map((action) => String((isPlainObject(action) ? action.name : action) ?? '')) : []
  return {
    names: names.filter(Boolean),
    fenOf(name) {
      const position = positions[name]
      return isPlainObject(position) ? String(position.fen ?? '') : ''
    },
  }
}
