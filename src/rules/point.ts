/** File 0-8 from the left as red sees the board, row 0-9 from black's back rank down. */
export interface BoardPoint {
  x: number
  y: number
}

/** The black player's view shows the board turned by 180 degrees. */
export interface ViewLayout {
  boardViewFlipY?: boolean
}

export function isOnBoard(x: number, y: number): boolean {
  return Number.isInteger(x) && Number.isInteger(y) && x >= 0 && x <= 8 && y >= 0 && y <= 9
}

export function turnPoint({ x, y }: BoardPoint): BoardPoint {
  return { x: 8 - x, y: 9 - y }
}

export function viewToBoardPoint(
  point: BoardPoint | null | undefined,
  layout: ViewLayout | null | undefined,
): BoardPoint | null {
  if (!point || !layout) return null
  return layout.boardViewFlipY ? turnPoint(point) : { x: point.x, y: point.y }
}

/** Turning is its own inverse, so both directions are one map. */
export const boardToViewPoint = viewToBoardPoint
