import { legalMoves } from '@/rules/legality'
import { positionAfter, type Position } from '@/rules/position'
import type { EndingMove } from './ending-move'
import { Lookup } from './lookup'
import { drawn } from './table'
import type { TableFile, TableFiles } from './table-files'

const mostOpen = 100

/** Reads what the finished tables tell of a position. */
export class TableReader {
  private readonly files: TableFiles
  private readonly now: () => number
  private readonly lookup = new Lookup()
  private readonly open = new Map<string, TableFile>()

  constructor(files: TableFiles, now: () => number) {
    this.files = files
    this.now = now
  }

  /** All moves, the best first; null when the tables don't tell. */
  find(position: Position): EndingMove[] | null {
    const own = this.codeOf(position)
    if (own === null) return null
    const rated: { move: EndingMove; isExact: boolean }[] = []
    for (const move of legalMoves(position)) {
      const code = this.codeOf(positionAfter(position, move))
      if (code === null) return null
      rated.push({ move: endingMove(move, code, own), isExact: code === own - 1 })
    }
    // Whoever plays the exact moves only comes to the end, whatever checks the other side gives.
    return rated.sort((a, b) => Number(b.isExact) - Number(a.isExact) || worth(b.move) - worth(a.move)).map(({ move }) => move)
  }

  close(): void {
    for (const file of this.open.values()) file.close()
    this.open.clear()
  }

  private codeOf(position: Position): number | null {
    const place = this.lookup.placeOf(position)
    if (!place) return null
    const { material, at } = place
    const name = material.join('-')
    const known = this.open.get(name)
    if (known) return known.codeAt(at)
    const file = this.files.open(material)
    if (!file) return null
    if (this.open.size >= mostOpen) this.close()
    this.open.set(name, file)
    this.files.touch(material, this.now())
    return file.codeAt(at)
  }
}

/** `code` is what the other side finds after the move, `own` what was there before. */
function endingMove(move: string, code: number, own: number): EndingMove {
  if (code === drawn) {
    // All that holds a lost position are endless checks, which lose as well.
    const isLost = own !== drawn && own % 2 === 1
    return isLost ? { move, result: 'loss', plies: own - 1 } : { move, result: 'draw', plies: 0 }
  }
  return { move, result: code % 2 === 1 ? 'win' : 'loss', plies: code }
}

function worth({ result, plies }: EndingMove): number {
  if (result === 'draw') return 0
  return result === 'win' ? 1000 - plies : plies - 1000
}
