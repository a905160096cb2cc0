import type { SceneCanvas } from 'konva/lib/Canvas'
import { idle, painted } from '@/kit/screen/frames'
import type { BoardEngine } from './sprites'

let spare: SceneCanvas | null = null

/** Browsers hand pictures of a canvas to the screen, two by turns. */
const handedOver = 2

/** Its memory is there before a board of this size needs it: browsers put it off until somebody sees what is drawn. */
export async function prepareCanvas(engine: BoardEngine, width: number, height: number): Promise<void> {
  const canvas = (spare ??= newCanvas(engine))
  canvas.setSizeIfChanged(width, height)
  const behind = document.createElement('div')
  behind.style.cssText = 'position: fixed; z-index: -1'
  behind.append(canvas._canvas)
  document.body.append(behind)
  for (let shown = 0; shown < handedOver && spare === canvas; shown++) {
    await idle()
    canvas.getContext()._context.clearRect(0, 0, 1, 1)
    await painted()
  }
  // A board may have taken it meanwhile.
  behind.remove()
}

export function takeCanvas(engine: BoardEngine): SceneCanvas {
  const canvas = spare ?? newCanvas(engine)
  spare = null
  return canvas
}

/** From a board that has closed: its memory serves the next one. */
export function giveCanvasBack(canvas: SceneCanvas): void {
  spare ??= canvas
}

/** A board stands still most of the time: in main memory it appears faster, and survives a lost graphics context. */
export function newCanvas({ SceneCanvas }: BoardEngine): SceneCanvas {
  return new SceneCanvas({ willReadFrequently: true })
}
