/*
 * Turns PGN text into one record, or into a library whose games are parsed on load. The tokens of
 * a game are replayed from its start position, since a written move has to be understood on the
 * board it is played on. buildPgnTree grows the tree, with a stack of places to return to after
 * variations, and placeAfter adds a single move. If no move can be read, the game is tried again
 * with the other side to begin.
 */
import { otherSide } from '@/rules/board'
import { parseMoveNotation } from '@/rules/notation'
import { parsePosition, positionAfter, startPosition, type Position } from '@/rules/position'
import { createRecordNode, type GameRecord, type RecordFile, type RecordNode } from './game-record'
import { listPgnGames, pgnTokens, type PgnGame, type PgnToken } from './pgn-games'
import { RecordImportError } from './record-import-error'
import { assertBothGenerals, finishRecord, hasTenRows, maxReadMoves } from './record-tree'

/**
 * The first 8192 characters must show a known tag, or a number, a dot and a word with a piece
 * character, as in 1.炮二平五.
 */
export function looksLikePgn(text: string): boolean {
  const start = text.slice(0, 8192)
  return /\[\s*(?:Game|Event|Red|Black|FEN|Format)\s+"/.test(start) ||
    /\d\s*\.\s*\S*[车马炮兵卒帅将仕士相象俥傌砲]/.test(start)
}

export function readPgnText(text: string, name: string): RecordFile {
  const games = listPgnGames(text)
  if (!games.length) throw new RecordImportError('PGN 文件里没有找到棋局')
  if (games.length === 1) return { kind: 'single', record: pgnGameToRecord(text, games[0]) }
  return {
    kind: 'library',
    format: 'pgn',
    name,
    entries: games.map(({ header }, index) => ({ index, ...header })),
    // Moves are parsed anew at each call, so a game that can't be imported throws here and leaves
    // the others usable.
    load(index) {
      const game = games[index]
      if (!game) throw new RecordImportError('棋局不存在')
      return pgnGameToRecord(text, game)
    },
  }
}

function pgnGameToRecord(text: string, game: PgnGame): GameRecord {
  const written = parsePosition(game.position)
  const { board } = hasTenRows(game.position) ? written : startPosition
  assertBothGenerals(board)
  // A generator runs once, so each attempt asks for new tokens.
  const build = (start: Position): PgnTree => buildPgnTree(pgnTokens(text, game), start)

  let start: Position = { board, side: written.side }
  let tree = build(start)
  if (!tree.moves && tree.dropped) {
    const otherStart = { board, side: otherSide(start.side) }
    const turned = build(otherStart)
    if (turned.moves) {
      tree = turned
      start = otherStart
    }
  }
  return finishRecord({ format: 'pgn', header: game.header, start, rawRoot: tree.root, unread: tree.dropped })
}

interface PgnTree {
  root: RecordNode
  /** Moves that couldn't be read, with all that follow them. */
  dropped: number
  moves: number
}

/** A node with what it takes to read the next move. */
interface Place {
  node: RecordNode
  position: Position
  parent: Place | null
  /**
   * Same order as node.children, but with the positions that the record's nodes don't keep.
   */
  children: Place[]
}

function buildPgnTree(tokens: Iterable<PgnToken>, start: Position): PgnTree {
  const root: Place = { node: createRecordNode(), position: start, parent: null, children: [] }
  const left: Place[] = []
  let place = root
  let tried = 0
  let moves = 0
  let dropped = 0
  /** Parentheses opened since an unreadable move, null while reading. */
  let skippedDepth: number | null = null

  for (const token of tokens) {
    if (skippedDepth !== null) {
      if (token.t === 'move') dropped += 1
      if (token.t === 'open') skippedDepth += 1
      if (token.t !== 'close') continue
      if (skippedDepth > 0) {
        skippedDepth -= 1
        continue
      }
      // An empty stack means that the bad move stood outside any variation, and skipping goes on
      // to the end of the game.
      const back = left.pop()
      if (!back) continue
      place = back
      skippedDepth = null
    } else if (token.t === 'note') {
      place.node.note += place.node.note ? `\n${token.v}` : token.v
    } else if (token.t === 'open') {
      if (left.length === maxReadMoves) {
        skippedDepth = 1
        continue
      }
      left.push(place)
      // A variation replaces the last move, so it starts from the place before it; at the root
      // there is none and the place stays.
      place = place.parent ?? place
    } else if (token.t === 'close') {
      place = left.pop() ?? place
    } else {
      const next = tried < maxReadMoves ? placeAfter(place, token.v) : null
      tried += 1
      if (next) {
        moves += 1
        place = next
      } else {
        dropped += 1
        skippedDepth = 0
      }
    }
  }
  return { root: root.node, dropped, moves }
}

function placeAfter(place: Place, text: string): Place | null {
  const step = parseMoveNotation(text, place.position)
  if (!step) return null
  const known = place.children.find(({ node }) => node.step === step)
  // A repeated move returns to the node it already has, so its line goes on there and no double
  // variation arises.
  if (known) return known
  const next: Place = {
    node: createRecordNode(step),
    position: positionAfter(place.position, step),
    parent: place,
    children: [],
  }
  place.children.push(next)
  place.node.children.push(next.node)
  return next
}
