import { ref, type Ref, type ShallowUnwrapRef } from 'vue'
import { useChessEditRecord, type EditCheck } from '@/board/chess-edit'

export type BoardSetup = ShallowUnwrapRef<ReturnType<typeof useBoardSetup>>

interface SetupUse {
  /** The position that was set up stands. */
  begin(fen: string): void
  /** One that was written, or collected as `flip` says; false: it is no position. */
  take(text: string, flip?: boolean): boolean
  onCancel?(): void
  check?: EditCheck
}

/** Brings another position to a page's board: set up by hand, written or collected. The one on screen stays until that stands. */
export function useBoardSetup(turned: Ref<boolean>, { begin, take, onCancel, check }: SetupUse) {
  const editing = ref(false)
  const fenOpen = ref(false)
  const collectedOpen = ref(false)

  const board = useChessEditRecord((fen) => {
    // The user may have gone back while the position was checked.
    if (!editing.value) return
    editing.value = false
    turned.value = board.turned
    begin(fen)
  }, check)

  function cancel(): void {
    editing.value = false
    onCancel?.()
  }

  return {
    editing,
    fenOpen,
    collectedOpen,
    board,
    edit(fen: string, flip = turned.value): void {
      board.loadFen(fen, flip)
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
      fenOpen.value = !take(text)
    },
    pickCollected(text: string, flip: boolean): void {
      collectedOpen.value = false
      take(text, flip)
    },
  }
}
