import { proxyRefs, ref, shallowRef } from 'vue'
import type { TreeGame } from '@/components/tree/move-tree'
import { useTicker } from '@/components/tree/ticker'
import type { EngineLine } from '@/rules/analysis/node-details'
import { parseMoveCoords, type MovePoints } from '@/rules/move-text'
import { formatPosition, positionsAlong } from '@/rules/position'

const stepMs = 700

export type LinePlay = ReturnType<typeof useLinePlay>

interface Line extends Pick<EngineLine, 'depth' | 'score'> {
  /** In words. */
  moves: string[]
  /** The one on screen first, then the one after each move. */
  positions: string[]
  /** What led to each. */
  made: (MovePoints | null)[]
}

/** Shows what the engine expects, move by move, on the board; the game itself stays as it is. */
export function useLinePlay(game: TreeGame) {
  const line = shallowRef<Line | null>(null)
  const index = ref(0)
  const { playing, start, stop } = useTicker(stepMs, () => goTo(index.value + 1))

  function close(): void {
    stop()
    line.value = null
  }

  function goTo(wanted: number): void {
    const last = (line.value?.positions.length ?? 1) - 1
    index.value = Math.max(0, Math.min(wanted, last))
    if (index.value === last) stop()
  }

  // Whoever moves or goes elsewhere wants to see the game.
  game.tree.onArrival(close)

  return proxyRefs({
    line,
    index,
    playing,
    open({ depth, score, steps, lineStr }: EngineLine): void {
      if (!steps.length) return
      stop()
      const positions = positionsAlong(game.state.position, steps).map(formatPosition)
      index.value = 0
      line.value = { depth, score, moves: lineStr.split(' '), positions, made: [game.lastMove, ...steps.map(parseMoveCoords)] }
    },
    close,
    step(count: 1 | -1): void {
      stop()
      goTo(index.value + count)
    },
    togglePlaying(): void {
      if (playing.value) return stop()
      if (index.value + 1 === line.value?.positions.length) index.value = 0
      start()
    },
  })
}
