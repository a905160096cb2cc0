import { cellsOfFen, fenOfCells } from './position-cells'
import type { Find, Puzzle } from './puzzle'
import type { PuzzleSolver } from './puzzle-solver'
import type { Random } from './random'

/**
 * Takes away the pieces that nothing needs: as long as the mate by checks stays as long and gets no more first moves,
 * and black's threat stands. Should red then win sooner by quiet moves, pieces return until he does not.
 */
export function trimPuzzle(solver: PuzzleSolver, find: Find, random: Random): Puzzle | null {
  const { mate } = find
  const checked = find.source === 'check'
  const cells = cellsOfFen(find.position)
  solver.setPosition(find.position, checked)
  const threat = solver.isBlackThreatening()
  const keys = solver.countChainKeys(mate)
  const removed: { square: number; letter: string }[] = []
  for (const square of random.shuffle(cells.flatMap((letter, square) => (/[^Kk]/.test(letter) ? [square] : [])))) {
    const letter = cells[square]
    cells[square] = ''
    const stands = solver.setPosition(fenOfCells(cells), checked) && solver.isBlackThreatening() === threat
      && solver.chainLength() === mate && solver.countChainKeys(mate) <= keys
    if (stands) removed.push({ square, letter })
    else cells[square] = letter
  }
  for (let tries = 0; tries < 4; tries++) {
    const position = fenOfCells(cells)
    solver.setPosition(position, checked)
    if (solver.isShortest(mate)) return { ...find, position, ...solver.findKeys(mate) }
    const back = removed.pop()
    if (!back) break
    cells[back.square] = back.letter
  }
  return null
}
