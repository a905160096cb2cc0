import type { Position } from '@/rules/position'

/** 1 red wins, 2 black wins, 3 draw, 4 no result. */
export type RecordResult = 1 | 2 | 3 | 4

export type RecordFormat = 'xqf' | 'cbr' | 'cbl' | 'cbf' | 'pgn'

/** What a file says about a game; a missing text is "". */
export interface RecordHeader {
  title: string
  event: string
  round: string
  date: string
  site: string
  red: string
  black: string
  result: RecordResult
  ecco: string
}

export interface RecordNode {
  /** A digit move, "" at the root. */
  step: string
  note: string
  /** The first continues the line, the others are variations. */
  children: RecordNode[]
}

export interface GameRecord extends RecordHeader {
  format: RecordFormat
  start: Position
  root: RecordNode
  /** Moves that were left out because they can't be read or played. */
  dropped: number
}

export interface LibraryEntry extends RecordHeader {
  index: number
}

/** A file of many games; each is read when it is chosen. */
export interface RecordLibrary {
  kind: 'library'
  format: 'cbl' | 'pgn'
  name: string
  entries: LibraryEntry[]
  load(index: number): GameRecord
}

export interface SingleRecord {
  kind: 'single'
  record: GameRecord
}

export type RecordFile = SingleRecord | RecordLibrary

export function emptyRecordHeader(): RecordHeader {
  return { title: '', event: '', round: '', date: '', site: '', red: '', black: '', result: 4, ecco: '' }
}

export function createRecordNode(step = '', note = ''): RecordNode {
  return { step, note, children: [] }
}

export function recordResultOf(value: number): RecordResult {
  return value === 1 || value === 2 || value === 3 ? value : 4
}

export function recordMeta({ title, event, round, date, site, red, black, result, ecco }: GameRecord): RecordHeader {
  return { title, event, round, date, site, red, black, result, ecco }
}

/** What a game is called where it has no title of its own. */
export function recordDisplayTitle(
  { title, red, black, event }: Pick<RecordHeader, 'title' | 'red' | 'black' | 'event'>, fallback = '',
): string {
  const players = red || black ? `${red || '红方'} 对 ${black || '黑方'}` : ''
  return title || players || event || fallback
}
