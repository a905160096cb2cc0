import { ref, type Ref, type ShallowUnwrapRef } from 'vue'
import { useChessEditRecord, type EditCheck } from '@/board/chess-edit'
import { toast } from '@/kit/dialogs'
import type { Position } from '@/rules/position'
import { readPositionText } from '@/rules/position-text'
import { startPositionFault } from '@/rules/start-position'

export type BoardSetup = ShallowUnwrapRef<ReturnType<typeof useBoardSetup>>

interface SetupUse {
  /** The position that was set up stands. */
  begin(position: Position): void
  /** One that was written, or collected as `flip` says. */
  take(position: Position, flip?: boolean): void
  /** Said of a text that is no position at all. */
  unreadable: { written: string; collected: string }
  onCancel?(): void
  check?: EditCheck
}

/** Brings another position to a page's board: set up by hand, written or collected. The one on screen stays until that stands. */
export function useBoardSetup(turned: Ref<boolean>, { begin, take, unreadable, onCancel, check }: SetupUse) {
  const editing = ref(false)
  const fenOpen = ref(false)
  const collectedOpen = ref(false)

  const board = useChessEditRecord((position) => {
    // The user may have gone back while the position was checked.
    if (!editing.value) return
    editing.value = false
    turned.value = board.turned
    begin(position)
  }, check)

  function cancel(): void {
    editing.value = false
    onCancel?.()
  }

  /** One that can't come about is refused here: whoever answers for it later would only fail. */
  function isTaken(text: string, flip?: boolean): boolean {
    const position = readPositionText(text)
    const fault = position ? startPositionFault(position) : flip === undefined ? unreadable.written : unreadable.collected
    if (fault !== null) toast(fault)
    else if (position) take(position, flip)
    return fault === null
  }

  return {
    editing,
    fenOpen,
    collectedOpen,
    board,
    edit(position: Position, flip = turned.value): void {
      board.load(position, flip)
      editing.value = true
    },
    cancel,
    /** True: the back key has closed the editor. */
    holdsBack(): boolean {
      const isEditing = editing.value
      if (isEditing) cancel()
      return isEditing
    },
    submitFen(text: string): void {
      fenOpen.value = !isTaken(text)
    },
    pickCollected(text: string, flip: boolean): void {
      collectedOpen.value = false
      isTaken(text, flip)
    },
  }
}
