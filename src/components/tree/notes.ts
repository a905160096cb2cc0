import { computed, proxyRefs, ref } from 'vue'
import type { TreeGame } from './move-tree'

export type Notes = ReturnType<typeof useNotes>

/** Writes and shows the notes on the positions of a game; `onWritten` follows each that is finished. */
export function useNotes(game: TreeGame, onWritten = () => {}) {
  const writing = ref(false)
  const reading = ref(false)
  const text = ref('')
  /** Another position may be on screen when the note is finished. */
  let nodeId = 0
  let place = ''
  /** Typed and not saved, when the back key or a tap beside it closed the field. */
  let left = { place: '', typed: '' }

  return proxyRefs({
    writing,
    reading,
    /** On the position on screen. */
    current: computed(() => game.state.note),
    /** What the field begins with. */
    text,
    write(): void {
      nodeId = game.state.currentNodeId
      place = `${nodeId} ${game.position}`
      text.value = (left.place === place && left.typed) || game.state.note
      writing.value = true
    },
    close(typed: string): void {
      left = { place, typed: typed === text.value ? '' : typed }
      writing.value = false
    },
    submit(note: string): void {
      left.typed = ''
      game.tree.setNote(note, nodeId)
      writing.value = false
      onWritten()
    },
  })
}
