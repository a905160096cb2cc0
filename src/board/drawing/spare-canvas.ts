import type { SceneCanvas } from 'konva/lib/Canvas'
import type { BoardEngine } from './sprites'

let spare: SceneCanvas | null = null

/** Its memory is there before a board of this size needs it. */
export function prepareCanvas(engine: BoardEngine, width: number, height: number): void {
  spare ??= newCanvas(engine)
  spare.setSizeIfChanged(width, height)
  // Browsers put off what nobody has drawn on.
  spare.getContext()._context.getImageData(0, 0, 1, 1)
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
