import type { SceneCanvas } from 'konva/lib/Canvas'
import { idle, painted } from '@/kit/screen/frames'
import type { BoardEngine } from './sprites'

interface Size {
  width: number
  height: number
}

/** Pages have boards of two sizes. */
const most = 2
/** The newest first. */
let spare: SceneCanvas[] = []

/** Browsers hand pictures of a canvas to the screen, two by turns. */
const handedOver = 2

/** Its memory is there before a board of this size needs it: browsers put it off until somebody sees what is drawn. */
export async function prepareCanvas(engine: BoardEngine, { width, height }: Size): Promise<void> {
  const canvas = newCanvas(engine)
  canvas.setSize(width, height)
  const behind = document.createElement('div')
  behind.style.cssText = 'position: fixed; z-index: -1'
  behind.append(canvas._canvas)
  document.body.append(behind)
  for (let shown = 0; shown < handedOver; shown++) {
    await idle()
    canvas.getContext()._context.clearRect(0, 0, 1, 1)
    await painted()
  }
  behind.remove()
  giveCanvasBack(canvas)
}

/** For a board of this size. */
export function takeCanvas(engine: BoardEngine, { width, height }: Size): SceneCanvas {
  const fits = ({ width: pixels, height: rows, pixelRatio }: SceneCanvas) =>
    pixels === Math.floor(width * pixelRatio) && rows === Math.floor(height * pixelRatio)
  const canvas = spare.find(fits)
  spare = spare.filter((each) => each !== canvas)
  return canvas ?? newCanvas(engine)
}

/** From a board that has closed: its memory serves the next one. */
export function giveCanvasBack(canvas: SceneCanvas): void {
  spare = [canvas, ...spare].slice(0, most)
}

/** A board stands still most of the time: in main memory it appears faster, and survives a lost graphics context. */
export function newCanvas({ SceneCanvas }: BoardEngine): SceneCanvas {
  return new SceneCanvas({ willReadFrequently: true })
}
