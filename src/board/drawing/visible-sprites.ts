import type { Layer } from 'konva/lib/Layer'
import type { Image } from 'konva/lib/shapes/Image'
import { scene } from '@/board/geometry'

/** A piece as it is drawn: `x` and `y` are a point of the view, with decimals while it slides. */
export interface VisibleSprite {
  letter: string
  x: number
  y: number
}

/** Boards of test builds by their host elements. */
const drawn = new WeakMap<Element, { layer: Layer; ground: Image }>()

export function noteDrawnBoard(host: Element, layer: Layer, ground: Image): void {
  drawn.set(host, { layer, ground })
}

/** What a user sees and where, read from the pictures alone; null while the element shows no board. */
export function visibleSprites(host: Element): VisibleSprite[] | null {
  const board = drawn.get(host)
  if (!board || !host.querySelector('canvas')) return null
  const origin = board.ground.getAbsolutePosition()
  const scale = board.layer.scaleX() * scene.cell
  const inCells = (length: number, start: number) => Number((length / scale - start / scene.cell).toFixed(1))
  return board.layer
    .find<Image>('.piece')
    .filter((node) => node.isVisible())
    .map((node) => {
      const { x, y } = node.getAbsolutePosition()
      const picture = node.image()
      const letter = (picture instanceof HTMLElement && picture.dataset.letter) || ''
      return { letter, x: inCells(x - origin.x, scene.left), y: inCells(y - origin.y, scene.top) }
    })
}
