import { createReadStream, readFileSync } from 'node:fs'
import { createInterface } from 'node:readline'
import { brotliDecompressSync, createBrotliDecompress } from 'node:zlib'
import type { BySide } from '@/core/protocol/room'
import type { Line } from '../engine/search'

/** Somebody who has played games of the base. Without a class he has no page. */
export interface BasePlayer {
  id: number
  name: string
  cat: string
  /** The title before the name. */
  level: string
  /** How strong an engine finds his moves. */
  engine: number | null
}

/** The same of a level of the computer. */
export interface BaseLevel {
  level: number
  games: number
  engine: number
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

/** Moves that many have played, in coordinates, as far as an engine is sure of them. */
export interface BaseHabits {
  /** Board part and side letter. */
  position: string
  proven: string[]
  /** Nobody should follow them. */
  blunders: string[]
}

interface BaseRows {
  players: BasePlayer
  levels: BaseLevel
  events: BaseEvent
  thoughts: BaseThought
  habits: BaseHabits
  games: BaseGame
  /** Games that two people of the demo have played. */
  demo: BaseGame
}
export type BaseFile = keyof BaseRows

export const baseFile = (name: BaseFile): URL => new URL(`./base/${name}.jsonl.br`, import.meta.url)

/** `npm run games` makes the files; games stand in the order of their dates. */
export function readBase<Name extends BaseFile>(name: Name): BaseRows[Name][] {
  return readLines(name).map((line) => readRow<Name>(line))
}

/** Rows for `readRow`: to read thousands of games at once would hold the service up. */
export function readLines(name: BaseFile): string[] {
  return brotliDecompressSync(readFileSync(baseFile(name))).toString().split('\n').filter(Boolean)
}

/** The same, while others are served. */
export async function streamLines(name: BaseFile): Promise<string[]> {
  const lines: string[] = []
  const input = createReadStream(baseFile(name)).pipe(createBrotliDecompress())
  for await (const line of createInterface({ input })) if (line) lines.push(line)
  return lines
}

/** The generator wrote it in this form. */
export function readRow<Name extends BaseFile>(line: string): BaseRows[Name] {
  return JSON.parse(line) as BaseRows[Name]
}
