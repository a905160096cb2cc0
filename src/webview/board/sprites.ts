import type { Group } from 'konva/lib/Group'
import type { Image } from 'konva/lib/shapes/Image'
import { bodyFrame, labelFrame, markFrame, type BoardArt } from './art'
import type { AtlasFrame } from './atlas-frames'
import { scene } from './geometry'
import type { Piece } from './pieces'

export type BoardEngine = typeof import('./engine')

export interface Sprite extends Piece {
  readonly node: Group
}

/** The pictures are centred by these sizes, not by their frames'. */
const pieceScale = 0.57
const bodyOffset = { x: (scene.cell - 128 * pieceScale) / 2, y: (scene.cell - 132 * pieceScale) / 2 }
const labelOffset = { x: (scene.cell - 99 * pieceScale) / 2, y: (scene.cell - 113 * pieceScale) / 2 }

export function pieceSprite(engine: BoardEngine, { density, pictures }: BoardArt, letter: string): Sprite {
  const node = new engine.Group({ name: 'piece', visible: false })
  node.add(
    atlasImage(engine, pictures.chess, density, bodyFrame, pieceScale).position(bodyOffset),
    atlasImage(engine, pictures.chess, density, labelFrame(letter), pieceScale).position(labelOffset),
  )
  return { letter, square: null, node }
}

export const markScale = 1.05

export function markSprite(engine: BoardEngine, { density, pictures }: BoardArt, name: 'box' | 'light' | 'tips', scale: number): Image {
  return atlasImage(engine, pictures.others, density, markFrame(name), scale).visible(false)
}

/** Placed and scaled by its centre. */
export function haloSprite(engine: BoardEngine, art: BoardArt): Image {
  const halo = markSprite(engine, art, 'tips', markScale)
  return halo.offset({ x: halo.width() / 2, y: halo.height() / 2 })
}

function atlasImage(engine: BoardEngine, image: HTMLImageElement, density: number, { frame }: AtlasFrame, scale: number): Image {
  const crop = { x: frame.x * density, y: frame.y * density, width: frame.w * density, height: frame.h * density }
  return new engine.Image({ image, width: frame.w, height: frame.h, scaleX: scale, scaleY: scale, crop })
}
