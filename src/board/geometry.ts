import { turnPoint, type BoardPoint } from '@/rules/point'

/** A board is drawn in units of its own and scaled to the element that holds it. */
export const scene = {
  width: 720,
  height: 830,
  /** The position editor adds a row of pieces above the board and one below it, and draws the board lower. */
  editHeight: 1040,
  editDrop: 105,
  left: 9,
  top: 20,
  cell: 78,
} as const

/** How wide boards stand in a page of this width, without and with a bar at their right, as the style of `GameBoard` says. */
export function boardWidths(pageWidth: number): [plain: number, barred: number] {
  return [Math.min(pageWidth - 16, 768), Math.min(pageWidth - 62, 722)]
}

/** A place in the scene, counted from the board's own top left corner. */
export interface Spot {
  x: number
  y: number
}

interface SceneView {
  editing?: boolean
  turned?: boolean
}

/** Of a square as it is seen, not as the board counts it. */
export function cellCorner({ x, y }: BoardPoint): Spot {
  return { x: scene.left + scene.cell * x, y: scene.top + scene.cell * y }
}

export function cellCentre(point: BoardPoint): Spot {
  const { x, y } = cellCorner(point)
  return { x: x + scene.cell / 2, y: y + scene.cell / 2 }
}

const trayKinds = 'rncbap'
const trayStep = scene.cell * 1.58
const topTray = scene.top - scene.cell * 1.4
const bottomTray = scene.top + scene.cell * 10.67

/** Every kind that can lie beside the board: generals never leave it. */
export const trayLetters = [...trayKinds.toUpperCase(), ...trayKinds]

/** Where pieces of a kind lie beside the board: each side's row is on its own side. */
export function traySpot(letter: string, turned: boolean): Spot | null {
  const column = trayLetters.indexOf(letter) % trayKinds.length
  if (column < 0) return null
  const isBlack = trayKinds.includes(letter)
  return { x: scene.left + trayStep * column, y: isBlack === turned ? bottomTray : topTray }
}

const nearest = (value: number, highest: number) => Math.min(highest, Math.max(0, Math.round(value)))

/** What a press on the scene means: a square of the board, the letter of a kind beside it, or nothing. */
export function tapAt({ x, y }: Spot, { editing = false, turned = false }: SceneView): BoardPoint | string | null {
  const { left, top, cell, width, height, editDrop } = scene
  const margin = editing ? editDrop : 0
  if (x < 0 || x > width || y < -margin || y > height + margin) return null
  const seen = { x: nearest((x - left) / cell - 0.5, 8), y: nearest((y - top) / cell - 0.5, 9) }
  const square = turned ? turnPoint(seen) : seen
  if (!editing) return x < left || y < top ? null : square
  if (x >= left && x <= width - left && y >= top && y <= top + 10 * cell) return square
  const above = y < top
  if (!above && y <= top + 9 * cell) return null
  const kind = trayKinds[nearest((x - left - cell / 2) / trayStep, trayKinds.length - 1)]
  return above === turned ? kind.toUpperCase() : kind
}
