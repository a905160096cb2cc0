import type { Clock } from '@/core/clock'
import { loadVendorScript } from '@/utils/vendor-script'
import { loadBoardArt, type BoardArt } from './art'
import { scene } from './geometry'
import type { BoardEngine } from './sprites'

export interface BoardParts {
  engine: BoardEngine
  art: BoardArt
}

/** The drawing engine and the pictures for a board of this width. */
export async function loadBoardParts(width: number): Promise<BoardParts> {
  const density = width * window.devicePixelRatio > scene.width ? 2 : 1
  const [engine, art] = await Promise.all([loadVendorScript<BoardEngine>('board-engine.js'), loadBoardArt(density)])
  return { engine, art }
}

const retryDelays = [250, 1000]
const restMs = 5000

interface Attempts {
  clock: Clock
  isWanted(): boolean
  /** Once, when the first tries have failed; others follow. */
  onTrouble(error: unknown): void
  /** Nobody waits longer than until the network is back. */
  onNetwork(handler: (state: { online: boolean }) => void): () => void
}

/** Null when nobody wants it any more. */
export async function loadUntilThere<T>(load: () => Promise<T>, { clock, isWanted, onTrouble, onNetwork }: Attempts): Promise<T | null> {
  for (let failures = 0; isWanted(); failures++) {
    try {
      return await load()
    } catch (error) {
      console.warn('[board]', error)
      if (failures === retryDelays.length && isWanted()) onTrouble(error)
      await new Promise<void>((resolve) => {
        const goOn = () => {
          stopWaiting()
          stopListening()
          resolve()
        }
        const stopWaiting = clock.after(retryDelays[failures] ?? restMs, goOn)
        const stopListening = onNetwork(({ online }) => online && goOn())
      })
    }
  }
  return null
}
