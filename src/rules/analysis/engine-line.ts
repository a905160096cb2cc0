import type { Side } from '../board'
import { toDigitMove } from '../move-text'
import { stepToChinese } from '../notation'
import { formatPosition, positionAfter, type Position } from '../position'
import type { TreeNode } from '../tree/tree-node'
import { engineReplyScore, isMoveToken, scoreOf, type AnalysisReply } from './analysis-reply'
import type { EngineLine } from './node-details'
import { orientScore } from './score-text'

const bestMoveKeys = ['move', 'bestMove', 'best_move', 'uci', 'step', 'iccs']

/**
 * The lines that an engine has found for a position of a game that `first` began. Rows are [depth, score, moves ...], but
 * any of them may be missing or stand elsewhere.
 */
export function parseEngineLines(reply: AnalysisReply | null | undefined, position: Position, first: Side): EngineLine[] {
  if (!reply || Array.isArray(reply) || !Array.isArray(reply.result)) return []
  const replyDepth = depthOf(reply.depth)
  const replyScore = scoreOf(reply.score)
  const bestMove = bestMoveKeys.map((key) => String(reply[key] ?? '').trim()).find((move) => move !== '')
  return reply.result
    .flatMap((row: unknown): EngineLine[] => {
      if (!Array.isArray(row) || !row.length) return []
      const depth = depthOf(row[0]) ?? replyDepth
      if (depth === null) return []
      const found = scoreOf(row[1]) ?? firstScore(row, depth) ?? replyScore
      const score = found === null ? null : orientScore(found, first)
      const steps = pickMoveList(row, bestMove)
      return [{
        depth,
        score,
        scoreDisplay: score === null ? '—' : String(Math.round(score)),
        steps,
        get lineStr() {
          return movesToChineseLine(steps, position)
        },
      }]
    })
    .sort((a, b) => b.depth - a.depth)
}

function depthOf(value: unknown): number | null {
  const depth = scoreOf(value)
  return depth !== null && depth > 0 && depth < 512 ? depth : null
}

function firstScore(row: unknown[], depth: number): number | null {
  const candidates = scoreOf(row[0]) === depth ? row.slice(1) : row
  return candidates.map(scoreOf).find((score) => score !== null) ?? null
}

/** The moves of an engine row: a list, one move, or a text of several. */
export function pickMoveList(row: readonly unknown[], fallback?: string): string[] {
  for (const element of row) {
    if (Array.isArray(element)) {
      const moves = element.map((move) => String(move ?? '').trim()).filter((move) => move !== '')
      if (moves.length) return moves
    } else if (typeof element === 'string') {
      const words = element.trim().split(/\s+/)
      if (words.length > 1 || isMoveToken(element)) return words
    }
  }
  return fallback ? [fallback] : []
}

/** Names the moves one after another, each on the position that the ones before it lead to. */
export function movesToChineseLine(moves: readonly string[], start: Position): string {
  let position = start
  return moves
    .map((move) => {
      const step = toDigitMove(move)
      if (step.length !== 4) return move
      const { name, after } = namedMove(position, step)
      position = after
      return name
    })
    .join(' ')
}

interface NamedMove {
  name: string
  after: Position
}

/** Each depth, and each position of a line that is played, repeats most moves of the one before. */
const namedMoves = new Map<string, NamedMove>()
const mostNamedMoves = 5000

function namedMove(position: Position, step: string): NamedMove {
  const key = `${formatPosition(position)} ${step}`
  const known = namedMoves.get(key)
  if (known) return known
  if (namedMoves.size >= mostNamedMoves) namedMoves.clear()
  const named = { name: stepToChinese(position.board, step) || step, after: positionAfter(position, step) }
  namedMoves.set(key, named)
  return named
}

export function firstTwoTipSteps(lines: readonly EngineLine[]): string[] {
  return lines[0]?.steps.slice(0, 2) ?? []
}

/** Takes an engine reply into its node; true when the node's score has changed. */
export function mergeEngineResult(
  node: TreeNode, reply: AnalysisReply, { first, highEngine }: { first: Side; highEngine: boolean },
): boolean {
  const lines = parseEngineLines(reply, node.position, first)
  if (lines.length) {
    node.computerDetail = highEngine ? mergeByDepth(node.computerDetail, lines) : lines
    const tips = firstTwoTipSteps(node.computerDetail)
    if (tips.length) node.tipsStep = tips
  }
  if (!Array.isArray(reply) && reply.isKjk === true) node.isKjk = true
  const replyScore = engineReplyScore(reply)
  if (replyScore === null) return false
  const score = orientScore(replyScore, first)
  const hasChanged = score !== node.score
  node.score = score
  return hasChanged
}

/** High engines answer in parts: a depth keeps its longest line, of equal ones the newest. */
function mergeByDepth(stored: readonly EngineLine[], lines: readonly EngineLine[]): EngineLine[] {
  const byDepth = new Map(stored.map((line) => [line.depth, line]))
  for (const line of lines) {
    const known = byDepth.get(line.depth)
    if (!known || line.steps.length >= known.steps.length) byDepth.set(line.depth, line)
  }
  return [...byDepth.values()].sort((a, b) => b.depth - a.depth)
}
