import type { Group } from 'konva/lib/Group'
import type { Layer } from 'konva/lib/Layer'
import type { Image } from 'konva/lib/shapes/Image'
import { letterAt } from './art'
import { scene } from './geometry'

/** A piece as it is drawn: `x` and `y` are a point of the view, with decimals while it slides. */
export interface VisibleSprite {
  letter: string
  x: number
  y: number
}

interface DrawnScene {
  layer: Layer
  ground: Image
  density: number
}

/** Boards of test builds by their host elements. */
const drawn = new WeakMap<Element, DrawnScene>()

export function noteDrawnBoard(host: Element, board: DrawnScene): void {
  drawn.set(host, board)
}

/** What a user sees and where, read from the pictures alone; null while the element shows no board. */
export function visibleSprites(host: Element): VisibleSprite[] | null {
  const board = drawn.get(host)
  if (!board || !host.querySelector('canvas')) return null
  const origin = board.ground.getAbsolutePosition()
  const scale = board.layer.scaleX() * scene.cell
  const inCells = (length: number, start: number) => Number((length / scale - start / scene.cell).toFixed(2))
  return board.layer
    .find<Group>('.piece')
    .filter((node) => node.isVisible())
    .map((node) => {
      const { x, y } = node.getAbsolutePosition()
      return { letter: drawnLetter(node, board.density), x: inCells(x - origin.x, scene.left), y: inCells(y - origin.y, scene.top) }
    })
}

function drawnLetter(node: Group, density: number): string {
  const { x = 0, y = 0 } = node.find<Image>('Image')[1]?.crop() ?? {}
  return letterAt(x / density, y / density)
}
