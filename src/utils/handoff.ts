import { isPlainObject, textOf, type PlainObject } from '@/core/json'
import type { Side } from '@/rules/board'
import { stored, type StoredValue } from './stored'

// What a page gives to the page that it opens, when it is more than fits into an address. The receiver reads it once.

export interface AnalyseHandoff {
  /** With the side to move; "" is the start position. */
  fen: string
  /** Seen from black. */
  flip: boolean
  /** The position of the ending catalog that is practised. */
  practice: { catalogId: string; fenIndex: number } | null
  /** The game that was being analysed, which `fen` begins. */
  game: AnalysedGame | null
}

export interface AnalysedGame {
  /** Moves and notes as records keep them. */
  moves: string
  notes: string
  /** Where the user was. */
  step: number
  nodeId: number
  /** Of the record that it is kept in as it stands, else "". */
  chessid: string
}

/** A record that the server has, or a game that only this device knows. */
export type ReportHandoff =
  | { kind: 'chessid'; chessid: number; mySide: Side | null; result?: number; title?: string }
  | {
      kind: 'local'
      initialFen?: string
      /** In coordinates. */
      moves: string[]
      redName?: string
      blackName?: string
      result?: number
      mySide?: Side | null
      title?: string
    }

export interface GuideHandoff {
  /** The room's game as the server sent it. */
  playData: PlainObject
  flip: boolean
}

export interface OpeningTreeHandoff {
  initFen: string
  /** 0: red moves first. */
  firstHand: number
}

interface Handoffs {
  analyseHandoff: AnalyseHandoff
  reportHandoff: ReportHandoff
  guideHandoff: GuideHandoff
  openingTreeHandoff: OpeningTreeHandoff
}

const slots: { [Key in keyof Handoffs]: StoredValue<Handoffs[Key] | null> } = {
  analyseHandoff: slot('analyseHandoff', readAnalysis),
  reportHandoff: slot('reportHandoff', readReport),
  guideHandoff: slot('guideHandoff', ({ playData, flip }) => (isPlainObject(playData) ? { playData, flip: flip === true } : null)),
  openingTreeHandoff: slot('openingTreeHandoff', ({ initFen, firstHand }) => ({ initFen: textOf(initFen), firstHand: Number(firstHand) || 0 })),
}

export function writeHandoff<Key extends keyof Handoffs>(key: Key, payload: Handoffs[Key]): void {
  slots[key].write(payload)
}

/** null when there is none that the page could use. */
export function takeHandoff<Key extends keyof Handoffs>(key: Key): Handoffs[Key] | null {
  return slots[key].take()
}

export function handoffToAnalyse({ fen = '', flip = false, practice = null, game = null }: Partial<AnalyseHandoff> = {}): void {
  writeHandoff('analyseHandoff', { fen, flip, practice, game })
}

export function handoffToReport(payload: ReportHandoff): void {
  writeHandoff('reportHandoff', payload)
}

export function handoffToOpeningTree({ initFen = '', firstHand = 0 }: Partial<OpeningTreeHandoff> = {}): void {
  writeHandoff('openingTreeHandoff', { initFen, firstHand })
}

/** The analysis that a user left when his login ended. */
export function keptAnalysis(uid: string): StoredValue<AnalyseHandoff | null> {
  return slot(`__velk_keptAnalysis__${uid}`, readAnalysis)
}

function slot<T>(key: Parameters<typeof stored>[0], read: (payload: PlainObject) => T | null): StoredValue<T | null> {
  return stored(key, {
    read(value) {
      try {
        const payload: unknown = JSON.parse(textOf(value))
        return isPlainObject(payload) ? read(payload) : null
      } catch {
        return null
      }
    },
    write: JSON.stringify,
  })
}

function readAnalysis({ fen, flip, practice, game }: PlainObject): AnalyseHandoff {
  return {
    fen: textOf(fen),
    flip: Boolean(flip),
    practice: isPlainObject(practice) ? { catalogId: textOf(practice.catalogId), fenIndex: Number(practice.fenIndex) || 0 } : null,
    game: isPlainObject(game) ? readGame(game) : null,
  }
}

function readGame({ moves, notes, step, nodeId, chessid }: PlainObject): AnalysedGame {
  return { moves: textOf(moves), notes: textOf(notes), step: Number(step) || 0, nodeId: Number(nodeId) || 0, chessid: textOf(chessid) }
}

function readReport(payload: PlainObject): ReportHandoff | null {
  const { kind, chessid, moves, initialFen, redName, blackName, mySide } = payload
  const side: Side | null = mySide === 'red' || mySide === 'black' ? mySide : null
  const common = { mySide: side, result: Number(payload.result) || 0, title: textOf(payload.title) }
  if (kind === 'chessid' && Number(chessid) > 0) return { kind, chessid: Number(chessid), ...common }
  if (kind !== 'local' || !Array.isArray(moves)) return null
  return { kind, moves: moves.map(textOf), initialFen: textOf(initialFen), redName: textOf(redName), blackName: textOf(blackName), ...common }
}
