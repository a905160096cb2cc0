import { readFileSync } from 'node:fs'
import type { BySide } from '@/core/protocol/room'
import type { Line } from '../engine/search'

/** Somebody who has played games of the base. Without a class he has no page. */
export interface BasePlayer {
  id: number
  name: string
  cat: string
  /** The title before the name. */
  level: string
}

/** An event, or a folder of events, which has no year. */
export interface BaseEvent {
  id: number
  parent: number
  name: string
  year: number
}

/** A game of the base, from the usual start. */
export interface BaseGame {
  /** Who played: players, or levels of the computer. */
  red: number
  black: number
  pool: 'masters' | 'amateurs' | 'computer'
  result: number
  reason: string
  /** Unix seconds. */
  at: number
  event?: number
  group?: string
  round?: string
  /** Four digits a ply. */
  line: string
  /** What an engine would have played in place of each move. */
  best: string
  /** By the plies played before, as red sees them. */
  scores: number[]
  /** The shares of moves that it would have played too. */
  similar: BySide<number>
}

/** What an engine thinks of a position that many games went through. */
export interface BaseThought {
  /** Board part and side letter. */
  position: string
  lines: Line[]
}

const folder = new URL('./base/', import.meta.url)
export const baseFile = (name: 'players' | 'events' | 'games' | 'demo' | 'thoughts'): URL => new URL(`${name}.jsonl`, folder)

/** The games of the base, the oldest first; `npm run games` makes them. */
export function readBase(): { players: BasePlayer[]; events: BaseEvent[]; games: BaseGame[] } {
  return { players: read('players'), events: read('events'), games: read('games') }
}

/** Games that two people of the demo have played. */
export function readDemoGames(): BaseGame[] {
  return read('demo')
}

export function readThoughts(): BaseThought[] {
  return read('thoughts')
}

/** The generator wrote them in these forms. */
function read<Row>(name: Parameters<typeof baseFile>[0]): Row[] {
  return readFileSync(baseFile(name), 'utf8').split('\n').filter(Boolean).map((line) => JSON.parse(line) as Row)
}
