/*
 * Makes a PGN file out of the tree a page shows. exportTree copies the nodes and puts the main
 * line first at each fork, finishRecord then drops what can't be played, and the checked record
 * gives the text, the file name and the counts. The page's own nodes are read, not changed.
 */
import { toDigitMove } from '@/rules/move-text'
import type { Position } from '@/rules/position'
import { subtreeIds } from '@/rules/tree/branches'
import { liveChildIds, type TreeNode } from '@/rules/tree/tree-node'
import {
  createRecordNode, emptyRecordHeader, recordDisplayTitle, type GameRecord, type RecordHeader, type RecordNode,
} from './game-record'
import { trimDots } from './pgn-games'
import { writePgnText } from './pgn-writer'
import { countRecordNodes, finishRecord } from './record-tree'

/** A page's move tree with what the page knows about the game. */
export interface RecordExportSource {
  nodes: readonly TreeNode[]
  start: Position
  /** The line on screen becomes the main line. */
  mainIds?: readonly number[]
  meta?: Partial<RecordHeader>
}

export interface RecordExport {
  text: string
  fileName: string
  moves: number
  dropped: number
}

/** The tree with the line on screen first at every fork, elsewhere the longest. */
function exportTree(nodes: readonly TreeNode[], mainIds: readonly number[]): RecordNode {
  if (!nodes.length) return createRecordNode()
  const onScreen = new Set(mainIds)
  // The copies are all made before any is linked, so a parent finds its children's copies whatever
  // the order. Id 0 is the root and gets no step.
  const ids = subtreeIds(nodes, 0)
  const copies = new Map(ids.map((id) => [id, createRecordNode(id ? toDigitMove(nodes[id].step) : '', nodes[id].note)]))
  const heights = new Map<number, number>()
  // A parent's height is one more than that of its highest child, so children must come first;
  // this relies on subtreeIds listing parents before children.
  for (const id of ids.reverse()) {
    const childIds = liveChildIds(nodes, nodes[id])
    const heightOf = (child: number): number => heights.get(child) ?? 0
    const height = Math.max(0, ...childIds.map(heightOf))
    heights.set(id, height + 1)
    // Among lines of equal length the first one wins, which keeps the order stable when a tree is
    // exported again. A leaf has no main child.
    const main = childIds.find((child) => onScreen.has(child)) ?? childIds.find((child) => heightOf(child) === height)
    const ordered = childIds.filter((child) => child !== main)
    if (main !== undefined) ordered.unshift(main)
    copies.get(id)?.children.push(...ordered.flatMap((child) => copies.get(child) ?? []))
  }
  return copies.get(0) ?? createRecordNode()
}

/**
 * Fields missing from meta keep their empty defaults.
 */
export function exportSourceToRecord({ nodes, start, mainIds = [], meta }: RecordExportSource): GameRecord {
  return finishRecord({
    format: 'pgn',
    header: { ...emptyRecordHeader(), ...meta },
    start,
    rawRoot: exportTree(nodes, mainIds),
  })
}

export function buildRecordExport(source: RecordExportSource, now = new Date()): RecordExport {
  // Counts are taken after the check: the root is no move, hence the 1 taken off, and dropped
  // moves are counted apart.
  const record = exportSourceToRecord(source)
  // Fills in today for a game without a date; the record is a fresh object, so the caller's meta
  // stays as it was.
  record.date ||= formatPgnDate(now)
  return {
    text: writePgnText(record),
    fileName: exportFileName(record, now),
    moves: countRecordNodes(record.root) - 1,
    dropped: record.dropped,
  }
}

function twoDigits(number: number): string {
  return String(number).padStart(2, '0')
}

function dateParts(date: Date): string[] {
  return [String(date.getFullYear()), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())]
}

export function formatPgnDate(date: Date): string {
  // An invalid date has NaN as its time and would otherwise be written as NaN.NaN.NaN.
  return Number.isNaN(date.getTime()) ? '' : dateParts(date).join('.')
}

export function exportFileName(record: RecordHeader, now = new Date()): string {
  // The first class matches the control characters below the space, the second the signs Windows
  // forbids in file names.
  const name = trimDots(recordDisplayTitle(record).replace(/[^ -\uffff]|[\\/:*?"<>|]/g, ' ').replace(/\s+/g, ' '))
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(twoDigits).join('')
  // The cut at 60 can leave a space at the end, so the name is trimmed again. If nothing is left,
  // the name is made of date and time, as in 棋谱-20260105-090307.pgn.
  return `${name.slice(0, 60).trim() || `棋谱-${dateParts(now).join('')}-${time}`}.pgn`
}
