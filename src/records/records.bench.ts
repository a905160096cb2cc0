/*
 * Times three jobs and prints a line for each: listing a PGN file of 20,000 games, reading one
 * long game into the pages' tree, and opening that tree as a stored record. The third job uses the
 * nodes that the second one made. Test data is built before each clock starts, so it isn't in the
 * times.
 */
import { startPosition } from '@/rules/position'
import { buildTreeFromServerMoves } from '@/rules/tree/build-tree'
import { MoveTreeController } from '@/rules/tree/move-tree-controller'
import { createRecordNode, emptyRecordHeader, type GameRecord, type RecordNode } from './game-record'
import { writePgnText } from './pgn-writer'
import { readRecordFile } from './read-record-file'
import { withoutGbk } from './record-text'
import { countRecordNodes, recordToTreeNodes } from './record-tree'

/**
 * Percent-encoding yields the UTF-8 bytes: 炮 becomes %E7%82%AE, then three characters with these
 * codes, then three bytes. A lone surrogate would make encodeURIComponent throw.
 */
function utf8(text: string): Uint8Array {
  const escaped = encodeURIComponent(text).replace(/%(..)/g, (_, hex: string) => String.fromCharCode(Number.parseInt(hex, 16)))
  return Uint8Array.from(escaped, (character) => character.charCodeAt(0))
}

/**
 * Returns the last node added, so that the caller can go on from there.
 */
function appendLine(from: RecordNode, steps: readonly string[]): RecordNode {
  let last = from
  for (const step of steps) {
    const node = createRecordNode(step)
    last.children.push(node)
    last = node
  }
  return last
}

/** The chariots go to and fro; each time they are back there is a variation. */
function longGame(rounds: number): GameRecord {
  const root = createRecordNode()
  let last = root
  for (let i = 0; i < rounds; i += 1) {
    // The main line has to be added before the variation, as the first child is the main line. A
    // round adds 4 moves and 2 beside them, so 500 rounds make 3,000 moves.
    const next = appendLine(last, ['0908', '0001', '0809', '0100'])
    appendLine(last, ['7747', '7062'])
    last = next
  }
  return { ...emptyRecordHeader(), format: 'pgn', start: startPosition, root, dropped: 0 }
}

/** Wished for: 20,000 games listed within a second, the long game loaded within 100 ms. */
export async function bench(print: (line: string) => void): Promise<void> {
  // Eleven rounds give a game of 66 moves, 44 of them on the main line.
  const game = utf8(writePgnText({ ...longGame(11), event: '全国象棋甲级联赛', red: '甲', black: '乙', result: 1 }))
  const games = 20_000
  const file = new Uint8Array(game.length * games)
  // The same bytes are repeated, each copy right behind the one before.
  for (let i = 0; i < games; i += 1) file.set(game, i * game.length)
  let start = Date.now()
  const library = readRecordFile(file, 'games.pgn', withoutGbk)
  // Were the file taken for one game, the printed count would be 1.
  const listed = library.kind === 'library' ? library.entries.length : 1
  print(`records: ${listed} PGN games (${Math.round(file.length / 1e6)} MB) listed in ${Date.now() - start} ms`)

  const record = longGame(500)
  const text = utf8(writePgnText(record))
  const size = `${countRecordNodes(record.root) - 1} moves with 500 variations`
  start = Date.now()
  const read = readRecordFile(text, 'long.pgn', withoutGbk)
  // Turning the record into tree nodes is part of the measured time.
  const nodes = read.kind === 'single' ? recordToTreeNodes(read.record) : []
  print(`records: a PGN game of ${size} read in ${Date.now() - start} ms`)

  // Leaves out the root, which is no move; its children still name it as pater 0.
  const moves = nodes.slice(1).map(({ step, id, pater }) => ({ step, id, pater }))
  start = Date.now()
  new MoveTreeController().loadTree(buildTreeFromServerMoves(moves, [], startPosition))
  print(`records: the same game opened as a stored record in ${Date.now() - start} ms`)
}
