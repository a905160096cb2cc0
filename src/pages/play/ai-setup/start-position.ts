/*
 * Holds the starting position of a game in parsed form, with the category and label under which it
 * was picked. openSheet sets the category from which the sheet's options are computed, and take
 * closes the sheet and runs the chosen option. Options from the server's categories set the
 * position at once, while typed or collected text passes through the position editor and comes
 * back by readEdited, which the page has to call. Until load has run there are no category names
 * to show.
 */
import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { isPlainObject, record, textOf, type PlainObject } from '@/core/json'
import { toast } from '@/kit/dialogs'
import { parsePosition, type Position } from '@/rules/position'
import { readPositionText } from '@/rules/position-text'
import { openPositionEditor, takeEditedPosition } from '@/services/position-editor'
import { computerApi } from '@/wiring'

/** The category whose positions the user sets up himself. */
const ownCategory = '开局'
const editedLabel = '编辑局面'

/** What every other category begins with. */
const standardStart = '标准开局'

interface StartOption {
  name: string
  chosen?: boolean
  run(): void
}

/** Where the game begins: the standard start, a position of the server's categories, or one of the user's own. */
export function useStartPosition() {
  const categories = shallowRef<PlainObject>({})
  /** Null is the standard start. */
  const position = shallowRef<Position | null>(null)
  /** Category and option that it comes from. */
  const chosen = shallowRef<{ category: string; label: string } | null>(null)
  const sheetOpen = ref(false)
  const sheetCategory = ref('')
  const fenInputOpen = ref(false)
  const collectedOpen = ref(false)

  // Sets both values together so that a label never outlives its position: with null for `next`,
  // `chosen` becomes null too, whatever category and label were passed.
  function choose(next: Position | null, category: string, label: string): void {
    position.value = next
    chosen.value = next && { category, label }
  }

  // Gives "" for a category other than the picked one, so an option of the same name elsewhere
  // isn't marked as chosen.
  const labelIn = (category: string) => (chosen.value?.category === category ? chosen.value.label : '')

  const sheetItems = computed((): StartOption[] => {
    const category = sheetCategory.value
    const label = labelIn(category)
    if (category !== ownCategory) {
      const { names, positionOf } = optionsOf(categories.value[category])
      // The standard start is marked by the absence of a position, so it shows as chosen in
      // whichever server category is opened. A named option is marked only in the category it was
      // picked from.
      return [
        { name: standardStart, chosen: !position.value, run: () => choose(null, category, '') },
        ...names.map((name) => ({ name, chosen: name === label, run: () => choose(positionOf(name), category, name) })),
      ]
    }
    // The first two options set no position, they just open their dialogs. Clearing is offered
    // only while there is a position to clear.
    return [
      { name: '导入局面', run: () => void (collectedOpen.value = true) },
      { name: '输入FEN', run: () => void (fenInputOpen.value = true) },
      { name: editedLabel, chosen: label === editedLabel, run: () => openPositionEditor(position.value) },
      ...(position.value ? [{ name: '清空局面', run: () => choose(null, ownCategory, '') }] : []),
    ]
  })

  return proxyRefs({
    position,
    sheetOpen,
    sheetCategory,
    sheetItems,
    fenInputOpen,
    collectedOpen,
    categoryNames: computed(() => Object.keys(categories.value)),
    labelOf: (category: string) => labelIn(category) || '请选择',
    async load(): Promise<void> {
      categories.value = await computerApi.loadRobotLayout()
    },
    openSheet(category: string): void {
      sheetCategory.value = category
      sheetOpen.value = true
    },
    take(option: StartOption): void {
      // The sheet closes before the option runs, because the option may open a dialog or the
      // editor in its turn.
      sheetOpen.value = false
      option.run()
    },
    onFenSubmit(text: string): void {
      const typed = readPositionText(text)
      // Text that can't be read leaves the input open, so the user can correct it.
      if (!typed) return toast('fen数据不合法')
      fenInputOpen.value = false
      openPositionEditor(typed)
    },
    pickCollected(text: string, reverse: boolean): void {
      // Here the list closes first, whether or not the picked text can be read.
      collectedOpen.value = false
      const collected = readPositionText(text)
      if (collected) openPositionEditor(collected, reverse)
      else toast('当前FEN不合法')
    },
    /** What the editor has left. */
    readEdited(): void {
      const edited = takeEditedPosition()
      // Without an edited position the earlier choice stays as it was.
      if (edited) choose(edited, ownCategory, editedLabel)
    },
  })
}

function optionsOf(category: unknown): { names: string[]; positionOf(name: string): Position | null } {
  const { actions, list } = record(category)
  const positions = record(list)
  // Accepts both forms of an action: { name: 'A' } and 'A' give 'A'. One without a name turns into
  // "" and is dropped by the filter below.
  const names = Array.isArray(actions) ? actions.map((action) => String((isPlainObject(action) ? action.name : action) ?? '')) : []
  return {
    names: names.filter(Boolean),
    positionOf(name) {
      const text = textOf(record(positions[name]).fen)
      // A name without a fen gives null, and choose then sets the standard start and drops the
      // label.
      return text ? parsePosition(text) : null
    },
  }
}
