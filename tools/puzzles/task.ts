import { JudgeBoard } from '../../src/rules/judge/judge-board'
import { black } from '../../src/rules/judge/squares'
import { formatPosition, startPosition } from '../../src/rules/position'
import { randomAttack } from './attack-position'
import { cellsOfFen, countPieces, fenOfCells, hasTandemPawns, swapSides, type Cells } from './position-cells'
import type { Find, Puzzle, Source } from './puzzle'
import { PuzzleSolver } from './puzzle-solver'
import { QuickPlayer } from './quick-player'
import { Random } from './random'
import { trimPuzzle } from './trimming'
import { varyPosition } from './variation'

/** Work for one worker, some seconds long. */
export interface Task {
  source: Source
  seed: number
  seconds: number
  /** The mate lengths that are still wanted. */
  wanted: number[]
  /** Where a variation starts. */
  parent?: Puzzle
}

/** Searches for puzzles step by step, most steps in vain. */
type Search = Generator<Puzzle | null, void>

const solver = new PuzzleSolver()
const player = new QuickPlayer()
const longestGame = 120

const sources: Record<Source, (task: Task, random: Random) => Search> = {
  attack: findAttacks, check: findAttacks, game: playGames, variation: climb,
}

export function run(task: Task): Puzzle[] {
  const random = new Random(task.seed)
  const puzzles: Puzzle[] = []
  const end = performance.now() + 1000 * task.seconds
  for (const puzzle of sources[task.source](task, random)) {
    if (puzzle) puzzles.push(puzzle)
    if (performance.now() > end) break
  }
  return puzzles
}

function* findAttacks({ source, wanted }: Task, random: Random): Search {
  for (;;) {
    const cells = randomAttack(random)
    const mate = chainLength(cells, source === 'check')
    const position = fenOfCells(cells)
    yield wanted.includes(mate) ? trimPuzzle(solver, { position, mate, source, family: position }, random) : null
  }
}

/** From a deep puzzle to ever deeper ones. */
function* climb({ source, wanted, parent }: Task, random: Random): Search {
  if (!parent) return
  let cells = cellsOfFen(parent.position)
  let length = parent.mate
  for (;;) {
    const varied = varyPosition(cells, random)
    const mate = chainLength(varied, false)
    if (mate <= length || !solver.isShortest(mate)) {
      yield null
      continue
    }
    cells = varied
    length = mate
    const position = fenOfCells(cells)
    yield wanted.includes(mate) ? trimPuzzle(solver, { position, mate, source, family: parent.family }, random) : null
  }
}

function chainLength(cells: Cells, redChecked: boolean): number {
  if (hasTandemPawns(cells) || !solver.setPosition(fenOfCells(cells), redChecked)) return 0
  // where black would mate at once, red's quiet moves are refuted fast
  return redChecked || solver.isBlackThreatening() ? solver.chainLength() : 0
}

/** The deepest puzzle of each game, seen from the side that wins; its board stays whole. Levels come after the first capture. */
function* playGames({ source, wanted }: Task, random: Random): Search {
  const board = new JudgeBoard()
  for (;;) {
    board.setPosition(startPosition)
    let best: Find | null = null
    for (let ply = 0; ply < longestGame; ply++) {
      const move = player.choose(board, random)
      if (move === 0) break
      board.make(move)
      const cells = cellsOfFen(formatPosition(board.position()))
      const position = fenOfCells(board.stm === black ? swapSides(cells) : cells)
      const mate = countPieces(cells) < 32 && solver.setPosition(position) ? solver.chainLength() : 0
      if (!wanted.includes(mate) || mate <= (best?.mate ?? 0) || !solver.isShortest(mate, 30_000)) continue
      best = { position, mate, source, family: position }
    }
    if (best) solver.setPosition(best.position)
    yield best && { ...best, ...solver.findKeys(best.mate) }
  }
}
