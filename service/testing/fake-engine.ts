import { legalMoves } from '@/rules/legality'
import type { Engine, Line, Lines, Search } from '../engine/search'

/** Answers what it is told to; without that it finds all moves alike. Searches of the same position are the same. */
export class FakeEngine implements Engine {
  readonly ready = Promise.resolve()
  readonly searches: Search[] = []
  /** The best lines of a search; the first is played. */
  lines: (search: Search) => Lines = ({ position, multiPv, only }) =>
    (only ?? legalMoves(position)).slice(0, multiPv).map((move): Line => ({ depth: 12, score: 0, moves: [move] }))

  search(search: Search): Promise<Lines[]> {
    this.searches.push(search)
    return Promise.resolve([this.lines(search)])
  }

  stop(): void {}
  close(): void {}
}
