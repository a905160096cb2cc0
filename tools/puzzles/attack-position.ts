import { emptyCells, squaresFor, type Cells } from './position-cells'
import type { Random } from './random'

const attackers = [...'RRNNCCPPP']
const guards = [...'AABB']

/** A red attack on a guarded general, with black pieces around red's: most such positions are nonsense, some are puzzles. */
export function randomAttack(random: Random): Cells {
  const cells = emptyCells()
  place(cells, random, 'K', 0, 2)
  place(cells, random, 'k', 7, 9)
  const redPieces = 2 + random.below(4)
  const blackPieces = 1 + random.below(5)
  for (const letter of draw(random, guards, random.below(5))) place(cells, random, letter.toLowerCase(), 0, 9)
  for (const letter of draw(random, guards, Math.max(0, random.below(6) - 2))) place(cells, random, letter, 0, 9)
  for (const letter of draw(random, attackers, redPieces)) place(cells, random, letter, random.chance(0.85) ? 5 : 0, 9)
  for (const letter of draw(random, attackers, blackPieces)) {
    place(cells, random, letter.toLowerCase(), 0, random.chance(0.8) ? 4 : 9)
  }
  return cells
}

function draw(random: Random, letters: readonly string[], count: number): string[] {
  const left = [...letters]
  return Array.from({ length: count }, () => left.splice(random.below(left.length), 1)[0])
}

/** Puts the piece on a free square it may stand on between the ranks; a crowded board goes without it. */
function place(cells: Cells, random: Random, letter: string, lowest: number, highest: number): void {
  const squares = squaresFor(letter)
  for (let tries = 0; tries < 20; tries++) {
    const square = random.pick(squares)
    if (cells[square] !== '' || square < 9 * lowest || square >= 9 * highest + 9) continue
    cells[square] = letter
    return
  }
}
