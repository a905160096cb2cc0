import type { Image } from 'konva/lib/shapes/Image'
import { scene, type Spot } from '@/board/geometry'
import type { Piece } from './pieces'

export type BoardEngine = typeof import('./engine')

export interface Sprite extends Piece {
  readonly node: Image
  /** Where it lies or slides to; null while it isn't shown. */
  goal: Spot | null
}

export function pieceSprite(engine: BoardEngine, letter: string): Sprite {
  return { letter, square: null, goal: null, node: new engine.Image({ name: 'piece', image: undefined, visible: false }) }
}

/** A picture made for so many device pixels to one unit. */
export function putSharp(node: Image, picture: HTMLCanvasElement | ImageBitmap, pixels: number): void {
  node.setAttrs({ image: picture, width: picture.width / pixels, height: picture.height / pixels })
}

/** On whole device pixels a picture stays sharp, and is copied instead of being computed. */
export function onPixels({ x, y }: Spot, pixels: number): Spot {
  return { x: Math.round(x * pixels) / pixels, y: Math.round(y * pixels) / pixels }
}

export const liftedScale = 1.09

/** A piece that is picked or on its way comes nearer to the eye. */
export function lift(node: Image, lifted: boolean): void {
  const scale = lifted ? liftedScale : 1
  if (scale === node.scaleX()) return
  const shift = (scene.cell / 2) * (1 - 1 / scale)
  node.scale({ x: scale, y: scale }).offset({ x: shift, y: shift })
}
