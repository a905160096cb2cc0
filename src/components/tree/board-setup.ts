import { ref, type Ref, type ShallowUnwrapRef } from 'vue'
import { useChessEditRecord, type EditCheck } from '@/board/chess-edit'
import { checkOpening } from '@/board/edited-position'
import { toast } from '@/kit/dialogs'
import { normalizeFenText } from '@/rules/position-text'

export type BoardSetup = ShallowUnwrapRef<ReturnType<typeof useBoardSetup>>

interface SetupUse {
  /** The position that was set up stands. */
  begin(fen: string): void
  /** One that was written, or collected as `flip` says. */
  take(fen: string, flip?: boolean): void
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

  /** One that can't come about is refused here: whoever answers for it later would only fail. */
  function isTaken(text: string, flip?: boolean): boolean {
    const fen = normalizeFenText(text)
    const opening = fen ? checkOpening(fen) : { ok: false as const, error: flip === undefined ? unreadable.written : unreadable.collected }
    if (opening.ok) take(opening.fen, flip)
    else toast(opening.error)
    return opening.ok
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
      fenOpen.value = !isTaken(text)
    },
    pickCollected(text: string, flip: boolean): void {
      collectedOpen.value = false
      isTaken(text, flip)
    },
  }
}
