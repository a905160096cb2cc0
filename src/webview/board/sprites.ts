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

export function pieceSprite(engine: BoardEngine, art: BoardArt, letter: string): Sprite {
  const node = new engine.Group({ name: 'piece', visible: false })
  node.add(
    atlasImage(engine, art, 'chess', bodyFrame, { ...bodyOffset, scale: pieceScale }),
    atlasImage(engine, art, 'chess', labelFrame(letter), { ...labelOffset, scale: pieceScale }),
  )
  return { letter, square: null, node }
}

export const markScale = 1.05

export function markSprite(engine: BoardEngine, art: BoardArt, name: 'box' | 'light' | 'tips', scale: number): Image {
  return atlasImage(engine, art, 'others', markFrame(name), { x: 0, y: 0, scale }).visible(false)
}

/** Placed and scaled by its centre. */
export function haloSprite(engine: BoardEngine, art: BoardArt): Image {
  const halo = markSprite(engine, art, 'tips', markScale)
  return halo.offset({ x: halo.width() / 2, y: halo.height() / 2 })
}

/** Left off around every frame: its neighbours in the sheet would shine in when it is drawn smaller. */
const shaved = 0.5

function atlasImage(
  engine: BoardEngine,
  { density, pictures }: BoardArt,
  sheet: 'chess' | 'others',
  { frame }: AtlasFrame,
  { x, y, scale }: { x: number; y: number; scale: number },
): Image {
  const width = frame.w - 2 * shaved
  const height = frame.h - 2 * shaved
  const crop = { x: (frame.x + shaved) * density, y: (frame.y + shaved) * density, width: width * density, height: height * density }
  const offset = { x: -shaved, y: -shaved }
  return new engine.Image({ image: pictures[sheet], x, y, width, height, offset, scaleX: scale, scaleY: scale, crop })
}
