import { scene } from '@/board/geometry'
import { loadVendorScript } from '@/utils/web/vendor-script'
import { loadBoardArt, type BoardArt } from './art'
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
