import { computed, proxyRefs, ref } from 'vue'
import type { TreeGame } from './move-tree'

export type Notes = ReturnType<typeof useNotes>

/** Writes and shows the notes on the positions of a game. */
export function useNotes(game: TreeGame) {
  const writing = ref(false)
  const reading = ref(false)
  const text = ref('')
  /** Another position may be on screen when the note is finished. */
  let nodeId = 0

  return proxyRefs({
    writing,
    reading,
    /** On the position on screen. */
    current: computed(() => game.state.note),
    /** What the note began with. */
    text,
    write(): void {
      nodeId = game.state.currentNodeId
      text.value = game.state.note
      writing.value = true
    },
    submit(note: string): void {
      game.tree.setNote(note, nodeId)
      writing.value = false
    },
  })
}
