import { naturalLimitPlies } from '@/rules/natural-limit'
import { formatPosition } from '@/rules/position'
import type { SearchedPosition } from './position'
import type { Line, Lines, Search } from './search'

/** The engine counts ranks from 1. */
function toUciMove(move: string): string {
  return move.replace(/\d/g, (rank) => String(Number(rank) + 1))
}

function fromUciMove(move: string): string {
  return move.replace(/\d+/g, (rank) => String(Number(rank) - 1))
}

const engineLimitPlies = 100

/** The engine gives a game up as drawn earlier than the rules here do, so its clock starts later. */
function positionCommand({ board, side, quietPlies = 0, past }: SearchedPosition): string {
  const { start, moves } = past ?? { start: { board, side }, moves: [] }
  const clock = Math.max(0, quietPlies - moves.length - (naturalLimitPlies - engineLimitPlies))
  const command = `position fen ${formatPosition(start)} - - ${clock} 1`
  return moves.length > 0 ? `${command} moves ${moves.map(toUciMove).join(' ')}` : command
}

/** At a forced mate the engine would count on into the hundreds. */
const deepest = 30

export function searchCommands({ position, multiPv, depth = deepest, nodes, movetime, only, fresh }: Search): string[] {
  const limits = Object.entries({ depth, nodes, movetime }).flatMap(([name, value]) => (value === undefined ? [] : [name, value]))
  return [
    ...(fresh ? ['setoption name Clear Hash'] : []),
    `setoption name MultiPV value ${multiPv}`,
    positionCommand(position),
    ['go', ...limits, ...(only ? ['searchmoves', ...only.map(toUciMove)] : [])].join(' '),
  ]
}

const infoLine = /^info depth (\d+) .*multipv (\d+) score (cp|mate) (-?\d+) nodes (\d+) .*time (\d+) pv (.+)$/

/** Collects what the engine says during one search. */
export class UciLines {
  private readonly found: Lines[] = []
  private current: Line[] = []
  private longest = 0
  private readonly search: Omit<Search, 'position'>
  private isStopped = false

  constructor(search: Omit<Search, 'position'>) {
    this.search = search
  }

  /** What comes from now on is the rest of a search that was told to end. */
  noteStop(): void {
    this.isStopped = true
  }

  /** Answers true when the search has ended. */
  read(text: string): boolean {
    const [, depth, rank, unit, value, nodes, time, moves] = infoLine.exec(text) ?? []
    if (moves) {
      const line = { depth: Number(depth), score: scoreOf(unit, Number(value)), moves: moves.trim().split(' ').map(fromUciMove) }
      this.add(Number(rank), this.isCut(Number(nodes), Number(time)) ? { ...line, depth: Math.max(1, line.depth - 1), unfinished: true } : line)
    }
    return text.startsWith('bestmove')
  }

  /** A search that was cut short repeats the lines it didn't come to from the depth before: such a list is left out. */
  get complete(): Lines[] {
    this.close()
    return this.found
  }

  /** With one line nothing else tells that a limit ended the search of its depth. */
  private isCut(spentNodes: number, spentTime: number): boolean {
    const { multiPv, nodes = Infinity, movetime = Infinity } = this.search
    return multiPv === 1 && (this.isStopped || spentNodes >= nodes || spentTime >= movetime)
  }

  private add(rank: number, line: Line): void {
    if (rank === 1) this.close()
    this.current.push(line)
    if (rank === 1 && !line.unfinished) this.search.hear?.(line)
  }

  private close(): void {
    const lines = this.current
    this.current = []
    this.longest = Math.max(this.longest, lines.length)
    const isWhole = lines.length === this.longest && lines.every((line) => line.depth === lines[0]?.depth)
    if (lines.length > 0 && isWhole) this.found.push(lines)
  }
}

/** Mates are counted in moves of the side to move; 0 stands for the one on the board. */
function scoreOf(unit: string | undefined, value: number): number {
  if (unit === 'cp') return Math.max(-29_000, Math.min(29_000, value))
  return value > 0 ? 30_000 - (2 * value - 1) : -30_000 - 2 * value
}
