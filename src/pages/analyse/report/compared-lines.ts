import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { useTicker } from '@/components/tree/ticker'
import { toast } from '@/kit/dialogs'
import { parseMoveCoords, type MovePoints } from '@/rules/move-text'
import { formatPosition, positionsAlong } from '@/rules/position'
import type { BoardOwner } from './board-owner'
import type { Review } from './review'

export type ComparedLines = ReturnType<typeof useComparedLines>

/** After the move that was played, or with the engine's in its place. */
export type LineKind = 'actual' | 'ai'

interface Line {
  kind: LineKind
  /** The first one, then that after each move. */
  positions: string[]
  moves: (MovePoints | null)[]
}

const stepMs = 1000

/** Plays how the engine would have gone on; the game itself stays as it is. */
export function useComparedLines(review: Pick<Review, 'compare'>, board: BoardOwner) {
  const line = shallowRef<Line | null>(null)
  const index = ref(0)
  const { playing, start, stop: pause } = useTicker(stepMs, forward)

  function close(): void {
    pause()
    line.value = null
  }

  /** The line on the board, laid out if it is another; null when there is none. */
  function lay(kind: LineKind): Line | null {
    if (line.value?.kind === kind) return line.value
    const found = review.compare?.[kind]?.line
    if (!found?.steps.length) {
      toast('无更多招法')
      return null
    }
    if (!board.take('line', close)) return null
    const positions = positionsAlong(found.from, found.steps).map(formatPosition)
    index.value = 0
    line.value = { kind, positions, moves: [null, ...found.steps.map(parseMoveCoords)] }
    return line.value
  }

  function forward(): void {
    if (line.value && index.value + 1 < line.value.positions.length) {
      index.value += 1
      return
    }
    pause()
    toast('已到最后')
  }

  return proxyRefs({
    kind: computed(() => line.value?.kind ?? null),
    /** So many moves are made. */
    index,
    playing,
    position: computed(() => line.value?.positions[index.value] ?? ''),
    lastMove: computed(() => line.value?.moves[index.value] ?? null),
    toggle(kind: LineKind): void {
      const wasPlaying = playing.value && line.value?.kind === kind
      pause()
      const laid = wasPlaying ? null : lay(kind)
      if (!laid) return
      if (index.value + 1 === laid.positions.length) index.value = 0
      start()
      forward()
    },
    step(kind: LineKind, direction: 1 | -1): void {
      pause()
      if (!lay(kind)) return
      if (direction > 0) return forward()
      index.value = Math.max(0, index.value - 1)
      if (index.value > 0) return
      toast('已到最前')
      // That is where the game stands.
      if (kind === 'actual') board.release()
    },
  })
}
