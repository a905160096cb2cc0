/** File 0-8 from the left as red sees the board, row 0-9 from black's back rank down. */
export interface BoardPoint {
  x: number
  y: number
}

export function isOnBoard(x: number, y: number): boolean {
  return Number.isInteger(x) && Number.isInteger(y) && x >= 0 && x <= 8 && y >= 0 && y <= 9
}

export function turnPoint({ x, y }: BoardPoint): BoardPoint {
  return { x: 8 - x, y: 9 - y }
}
