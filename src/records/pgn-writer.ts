/*
 * Writes a record as PGN text: tags, the note at the root, the moves with their variations, and
 * the result. writePgnMoves walks the tree with a stack of its own and hands tokens to a
 * PgnLineWriter, which wraps them. The last item pushed on that stack is written first, so the
 * order of the pushes sets the order of the text.
 */
import { stepToNotation } from '@/rules/notation'
import { formatPosition, isSamePosition, positionAfter, startPosition, type Position } from '@/rules/position'
import type { GameRecord, RecordNode, RecordResult } from './game-record'
import { PgnLineWriter } from './pgn-line-writer'

const pgnResultTexts: Record<RecordResult, string> = { 1: '1-0', 2: '0-1', 3: '1/2-1/2', 4: '*' }

function cleanTagValue(value: string): string {
  // PgnScanner ends a tag at the first ], and a quote or backslash would need escaping, so these
  // signs are swapped for others.
  return value
    .replace(/[\r\n\t]+/g, ' ')
    .replaceAll('"', "'")
    .replaceAll('\\', '/')
    .replaceAll('[', '［')
    .replaceAll(']', '］')
    .trim()
}

function cleanCommentText(note: string): string {
  // A closing brace inside the note would end the comment early.
  return note.replace(/\r\n?/g, '\n').replaceAll('{', '｛').replaceAll('}', '｝').trim()
}

export function writePgnText(record: GameRecord): string {
  const resultText = pgnResultTexts[record.result]
  // Optional tags are left out when empty; the others stay, as in [Date ""].
  const tags: [name: string, value: string, isOptional?: 'optional'][] = [
    ['Game', 'Chinese Chess'],
    ['Event', record.event || record.title],
    ['Site', record.site, 'optional'],
    ['Date', record.date],
    ['Round', record.round, 'optional'],
    ['Red', record.red],
    ['Black', record.black],
    ['Result', resultText],
    ['Title', record.title, 'optional'],
    ['ECCO', record.ecco, 'optional'],
    ['FEN', isSamePosition(record.start, startPosition) ? '' : `${formatPosition(record.start)} - - 0 1`, 'optional'],
  ]
  const tagLines = tags.flatMap(([name, value, isOptional]) => {
    const text = cleanTagValue(value)
    return text || !isOptional ? [`[${name} "${text}"]`] : []
  })

  const writer = new PgnLineWriter()
  pushComment(writer, record.root.note)
  writer.br()
  writePgnMoves(writer, record.root, record.start)
  writer.br()
  writer.push(resultText)
  // Notes may hold line breaks, but cleanCommentText has turned \r\n into \n, so no \r is doubled
  // here.
  return [...tagLines, ...writer.end(), ''].join('\n').replaceAll('\n', '\r\n')
}

function pushComment(writer: PgnLineWriter, note: string): void {
  const comment = cleanCommentText(note)
  if (comment) writer.push(`{${comment}}`)
}

/** A move that is still to be written, with the position before it. */
interface WaitingMove {
  parent: RecordNode
  node: RecordNode
  position: Position
  /** Even when red moves. */
  ply: number
  /** Variations around the move; 0 on the main line. */
  depth: number
  opensVariation: boolean
  needsNumber: boolean
}

/** Every full move and every variation of the main line starts a line of its own. */
function writePgnMoves(writer: PgnLineWriter, root: RecordNode, start: Position): void {
  const waiting: (WaitingMove | 'close')[] = []
  if (root.children.length) {
    waiting.push({
      parent: root, node: root.children[0], position: start, ply: start.side === 'red' ? 0 : 1, depth: 0, opensVariation: false, needsNumber: true,
    })
  }
  for (let move = waiting.pop(); move; move = waiting.pop()) {
    if (move === 'close') {
      writer.close()
      continue
    }
    const { parent, node, position, ply, depth, opensVariation, needsNumber } = move
    const isRed = position.side === 'red'
    if (opensVariation) {
      if (depth === 1) writer.br()
      writer.open()
    }
    if (isRed || needsNumber) {
      if (depth === 0) writer.br()
      // With black to begin, ply starts at 1: the first move reads "1. ..." and red's next, at ply
      // 2, gets number 2.
      writer.push(`${Math.floor(ply / 2) + 1}.`)
      if (!isRed) writer.push('...')
    }
    writer.push(stepToNotation(position, node.step))
    pushComment(writer, node.note)

    // The first move of a variation skips its siblings: the move it replaces has queued them, and
    // queuing them again would go round without end.
    const variations = opensVariation ? [] : parent.children.filter((child) => child !== node)
    if (node.children.length) {
      // Pushed first, the continuation waits until the variations are written. For a move A with
      // reply C and alternative B the text runs 1. A (1. B) 1. ... C.
      waiting.push({
        parent: node,
        node: node.children[0],
        position: positionAfter(position, node.step),
        ply: ply + 1,
        depth,
        opensVariation: false,
        needsNumber: variations.length > 0,
      })
    }
    // filter made a new array, so reverse leaves the record's children alone. 'close' lies below
    // its variation and is reached after the whole of it.
    for (const variation of variations.reverse()) {
      waiting.push('close', {
        parent, node: variation, position, ply, depth: depth + 1, opensVariation: true, needsNumber: true,
      })
    }
  }
}
