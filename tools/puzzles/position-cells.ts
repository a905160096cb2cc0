import { isPlacementLegal } from '../../src/rules/placement'
import { fileOf, rankOf, squareCount } from '../../src/rules/judge/squares'

/** A board as letters by square of the judge board, '' for none: the form in which positions are put together. */
export type Cells = string[]

export function emptyCells(): Cells {
  return Array.from({ length: squareCount }, () => '')
}

export function cellsOfFen(fen: string): Cells {
  const cells = emptyCells()
  fen.split(' ')[0].split('/').forEach((row, index) => {
    let square = 9 * (9 - index)
    for (const letter of row) {
      if (letter >= '1' && letter <= '9') square += Number(letter)
      else cells[square++] = letter
    }
  })
  return cells
}

export function countPieces(cells: Cells): number {
  return cells.filter((letter) => letter !== '').length
}

/** With red to move. */
export function fenOfCells(cells: Cells): string {
  const rows: string[] = []
  for (let rank = 9; rank >= 0; rank--) {
    const row = cells.slice(9 * rank, 9 * rank + 9).map((letter) => letter || ' ').join('')
    rows.push(row.replace(/ +/g, (gap) => String(gap.length)))
  }
  return `${rows.join('/')} w`
}

/** The same position with the colours exchanged. */
export function swapSides(cells: Cells): Cells {
  return [...cells].reverse().map((letter) => (letter === letter.toLowerCase() ? letter.toUpperCase() : letter.toLowerCase()))
}

export function mirrorCells(cells: Cells): Cells {
  return cells.map((_, square) => cells[square - 2 * fileOf(square) + 8])
}

const squaresByLetter = new Map(
  [...'KABNRCPkabnrcp'].map((letter) => {
    const squares = Array.from({ length: squareCount }, (_, square) => square)
    return [letter, squares.filter((square) => isPlacementLegal(letter, fileOf(square), 9 - rankOf(square)))]
  }),
)

export function squaresFor(letter: string): number[] {
  return squaresByLetter.get(letter) ?? []
}

/** Two pawns that have not crossed the river cannot share a file. */
export function hasTandemPawns(cells: Cells): boolean {
  for (let file = 0; file < 9; file += 2) {
    if (cells[27 + file] === 'P' && cells[36 + file] === 'P') return true
    if (cells[54 + file] === 'p' && cells[45 + file] === 'p') return true
  }
  return false
}
