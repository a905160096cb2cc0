import { JudgeBoard } from '@/rules/judge/judge-board'
import { packMoveText } from '@/rules/judge/packed-move'
import { normalizeIccsMove } from '@/rules/move-text'
import { parsePosition, type Position } from '@/rules/position'
import type { Core } from '../core/core'
import type { Page } from '../core/store'
import { openingOf } from './openings'
import { keyOfBoard, keyOfPosition } from './position-key'

/** The trees that all share; the games of the others count for their players only. */
export const pools = { none: 0, masters: 1, amateurs: 2, computer: 3 } as const
export type Pool = keyof typeof pools

/** Whose games a tree is made of: those of a pool, or a person's with one colour. */
export type Tree = { pool: Pool } | { player: string; side: Side }

/** 1 has red, 2 has black: a game's result is the side that won, or 3. */
export type Side = 1 | 2

export const userPlayer = (uid: number): string => `user ${uid}`
export const libraryPlayer = (id: number): string => `player ${id}`

/** A kept game, for the trees. */
export interface TreeGame {
  /** Its record. */
  chess: number
  pool: Pool
  /** Board part and side letter. */
  fen: string
  /** Four digits a ply. */
  line: string
  result: number
  red?: string
  black?: string
  /** It was kept with a score for each of its positions. */
  isScored: boolean
}

/** A position that a game came to, and the move that was played there. */
export type Place = readonly [position: number, chess: number, pool: number, move: number, result: number]

/** How often it was so, and how those games ended. */
export interface Outcomes {
  red: number
  draw: number
  black: number
}

/** So far into a game its positions are found again. */
const knownPlies = 40
const sumsOf = (result: string): string => `sum(${result} = 1) as red, sum(${result} = 3) as draw, sum(${result} = 2) as black`

const addingUp = 'on conflict do update set red = red + excluded.red, draw = draw + excluded.draw, black = black + excluded.black'

/** What was played in a position, by all or by one. */
export class GameTrees {
  private readonly core: Core

  constructor(core: Core) {
    this.core = core
  }

  /** Each game comes once. */
  add(games: readonly TreeGame[]): void {
    this.addPlaces(games.flatMap(placesOf))
    this.addOwners(games)
  }

  /** Quickest for places whose positions lie close together. */
  addPlaces(places: readonly Place[]): void {
    const { store } = this.core
    const positions = JSON.stringify(places)
    const fields = fieldsOf('position', 'chess', 'pool', 'move', 'result')
    store.write(`insert into tree_position ${fields} order by 1, 2`, positions)
    store.write(
      `insert into tree_move select position, pool, move, ${sumsOf('result')} from (${fields})
       where pool > 0 and move > 0 group by position, pool, move ${addingUp}`,
      positions,
    )
  }

  addOwners(games: readonly TreeGame[]): void {
    const { store } = this.core
    const ownerFields = fieldsOf('owner', 'side', 'chess', 'opening', 'result', 'scored', 'pool')
    const owners = JSON.stringify(games.filter(isPlayed).flatMap(ownersOf))
    store.write(`insert into tree_game select owner, side, chess, opening, result, scored from (${ownerFields})`, owners)
    store.write(
      `insert into tree_opening select pool, opening, ${sumsOf('result')} from (${ownerFields}) where side = 0 group by opening, pool ${addingUp}`, owners,
    )
  }

  /** By the moves in coordinates, the most played first. */
  moves(tree: Tree, position: Position): (Outcomes & { move: string })[] {
    const rows = 'pool' in tree
      ? this.core.store.rows('select move, red, draw, black from tree_move where position = ? and pool = ?', keyOfPosition(position), pools[tree.pool])
      : this.core.store.rows(`select move, ${sumsOf('one.result')} ${ownPlaces} and move > 0 group by move`, keyOfPosition(position), tree.player, tree.side)
    return rows
      .map((row) => ({ move: normalizeIccsMove(Number(row.move)), ...readOutcomes(row) }))
      .sort((a, b) => countGames(b) - countGames(a) || a.move.localeCompare(b.move))
  }

  /** The records of the games that came to a position, newest first. */
  gamesAt(tree: Tree, position: Position, { limit, offset }: Page): number[] {
    const last = 'order by chess desc limit ? offset ?'
    const rows = 'pool' in tree
      ? this.core.store.rows(`select chess from tree_position where position = ? and pool = ? ${last}`, keyOfPosition(position), pools[tree.pool], limit, offset)
      : this.core.store.rows(`select one.chess as chess ${ownPlaces} ${last}`, keyOfPosition(position), tree.player, tree.side, limit, offset)
    return rows.map(({ chess }) => Number(chess))
  }

  /** By the ids of openings; 0 stands for none. */
  openings(tree: Tree): Map<number, Outcomes> {
    const rows = 'pool' in tree
      ? this.core.store.rows('select opening, red, draw, black from tree_opening where pool = ?', pools[tree.pool])
      : this.core.store.rows(`select opening, ${sumsOf('result')} from tree_game where owner = ? and side = ? group by opening`, ...ownerOf(tree))
    return new Map(rows.map((row) => [Number(row.opening), readOutcomes(row)]))
  }

  /** The records of the games with one of these openings, newest first. */
  gamesOf(tree: Tree, openings: readonly number[], { limit, offset }: Page): number[] {
    const sql = `select chess from tree_game where owner = ? and side = ? and opening in (select value from json_each(?)) order by chess desc limit ? offset ?`
    return this.core.store.rows(sql, ...ownerOf(tree), JSON.stringify(openings), limit, offset).map(({ chess }) => Number(chess))
  }
}

const ownPlaces = `from tree_game as one cross join tree_position as place on place.position = ? and place.chess = one.chess
  where one.owner = ? and one.side = ?`

export function countGames({ red, draw, black }: Outcomes): number {
  return red + draw + black
}

export function addUp(all: Iterable<Outcomes>): Outcomes {
  const sum = { red: 0, draw: 0, black: 0 }
  for (const { red, draw, black } of all) {
    sum.red += red
    sum.draw += draw
    sum.black += black
  }
  return sum
}

function ownerOf(tree: Tree): [owner: string, side: number] {
  return 'pool' in tree ? [tree.pool, 0] : [tree.player, tree.side]
}

function readOutcomes({ red, draw, black }: { red?: unknown; draw?: unknown; black?: unknown }): Outcomes {
  return { red: Number(red), draw: Number(draw), black: Number(black) }
}

/** Rows that are bound as one list. */
function fieldsOf(...names: string[]): string {
  return `select ${names.map((name, index) => `value ->> ${index} as ${name}`).join(', ')} from json_each(?)`
}

function isPlayed({ result }: TreeGame): boolean {
  return result >= 1 && result <= 3
}

/** The positions of a game, each once. */
export function placesOf(game: TreeGame): Place[] {
  const { chess, pool, fen, line, result } = game
  if (!isPlayed(game)) return []
  const board = new JudgeBoard(parsePosition(fen))
  const places = new Map<number, Place>()
  for (let ply = 0; ply <= knownPlies && 4 * ply <= line.length; ply++) {
    const move = line.slice(4 * ply, 4 * ply + 4)
    const key = keyOfBoard(board)
    // What he played when he first came there; after the last move nothing.
    if (!places.has(key)) places.set(key, [key, chess, pools[pool], Number(move), result])
    if (move) board.make(packMoveText(normalizeIccsMove(move)))
  }
  return [...places.values()]
}

function ownersOf({ chess, pool, fen, line, result, red, black, isScored }: TreeGame): (string | number)[][] {
  const opening = openingOf(fen, line)?.id ?? 0
  const owners = [[red, 1], [black, 2], [pool === 'none' ? undefined : pool, 0]] as const
  return owners.flatMap(([owner, side]) => (owner === undefined ? [] : [[owner, side, chess, opening, result, isScored ? 1 : 0, pools[pool]]]))
}
