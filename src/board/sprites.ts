import type { Image } from 'konva/lib/shapes/Image'
import type { BoardArt } from './art'
import { boardAtlases } from './atlas-frames'
import { scene, type Spot } from './geometry'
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
export function putSharp(node: Image, picture: HTMLCanvasElement, pixels: number): void {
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

export const markScale = 1.05

export function markSprite(engine: BoardEngine, { density, pictures }: BoardArt, name: 'box' | 'light' | 'tips', scale: number): Image {
  const [x, y, w, h] = boardAtlases.others[name]
  const crop = { x: x * density, y: y * density, width: w * density, height: h * density }
  return new engine.Image({ image: pictures.others, width: w, height: h, scaleX: scale, scaleY: scale, crop, visible: false })
}

/** Placed and scaled by its centre. */
export function haloSprite(engine: BoardEngine, art: BoardArt): Image {
  const halo = markSprite(engine, art, 'tips', markScale)
  return halo.offset({ x: halo.width() / 2, y: halo.height() / 2 })
}
