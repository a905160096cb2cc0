import type { RecordNode } from '@/records/game-record'
import type { Board, Side } from '@/rules/board'
import { hasLegalMove } from '@/rules/legality'
import { parseMoveCoords, type MovePoints } from '@/rules/move-text'
import { stepToNotation } from '@/rules/notation'
import { parsePosition, positionAfter, type Position } from '@/rules/position'
import { readLine } from '../../service/lessons/courses/section-line'
import type { SectionSource } from '../../service/lessons/courses/source'

/** Something to look at for a while. */
export interface Scene {
  board: Board
  /** What slides when it begins. */
  move: MovePoints | null
  /** The move's name, and whose it is. */
  name: string
  by: Side
  words: string
  /** A variation, or the task at the end. */
  tag: string
  seconds: number
  ends: boolean
}

interface Place {
  position: Position
  tag: string
}

const bareMove = 1
const lookAgain = 1.2
const wordsASecond = 4.6

/** Long enough to read the words and to look at the board once more. */
function readingTime(words: string): number {
  return words ? 2.2 + words.length / wordsASecond : bareMove
}

/** A section from its first words to the task at its end. */
export function scenesOf(section: SectionSource): Scene[] {
  const { start, root } = readLine(section)
  const first = { position: start, tag: '' }
  const scenes = [still(first, root.note || section.title), ...linesFrom(root, first)]
  const [task] = section.tasks ?? []
  const end = { position: { ...start, board: scenes.at(-1)?.board ?? start.board }, tag: '课后' }
  const last = task
    ? still({ position: parsePosition(task.position), tag: '练一练' }, task.title)
    : still(end, '打开本节下面的“棋谱总结”，自己把这些变化走一遍。')
  return [...scenes, last]
}

function still({ position: { board, side }, tag }: Place, words: string, seconds = readingTime(words)): Scene {
  return { board, move: null, name: '', by: side, words, tag, seconds, ends: false }
}

/** The next move, the variations that leave the line there, and how it goes on. */
function linesFrom(node: RecordNode, place: Place): Scene[] {
  const [next, ...others] = node.children
  if (!next) return []
  const { scene, after } = play(next, place)
  const variations = others.flatMap((child) => {
    const aside = { ...place, tag: '变化' }
    const played = play(child, aside)
    return [still(aside, '', lookAgain), played.scene, ...linesFrom(child, played.after)]
  })
  const back = variations.length > 0 && next.children.length > 0 ? [still(after, '回到刚才的局面。', 2)] : []
  return [scene, ...variations, ...back, ...linesFrom(next, after)]
}

function play({ step, note }: RecordNode, { position, tag }: Place): { scene: Scene; after: Place } {
  const after = positionAfter(position, step)
  const ends = !hasLegalMove(after)
  const seconds = readingTime(note) + (ends ? 1 : 0)
  const scene = { board: after.board, move: parseMoveCoords(step), name: stepToNotation(position, step), by: position.side, words: note, tag, seconds, ends }
  return { scene, after: { position: after, tag } }
}
