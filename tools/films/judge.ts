/*
 * Checks the verdict of each wanted section against an engine's score of the position where its
 * main line ends. Command-line words select sections by course title, number or section title, and
 * also print the whole tree of moves with scores. Scores are turned to red's side as they leave
 * thoughtsOn, so the rest of the code compares them directly. A disagreement is reported and sets
 * the exit code, but the run goes on.
 */
import type { RecordNode } from '@/records/game-record'
import { legalMoves } from '@/rules/legality'
import { toDigitMove } from '@/rules/move-text'
import { stepToNotation } from '@/rules/notation'
import { positionAfter, type Position } from '@/rules/position'
import { nativeProgram } from '../../service/engine/engine-program'
import type { Engine } from '../../service/engine/search'
import { UciEngine } from '../../service/engine/uci-engine'
import { courses } from '../../service/lessons/courses/courses'
import { readLine } from '../../service/lessons/courses/section-line'
import type { SectionSource, Verdict } from '../../service/lessons/courses/source'

// npm run judge [-- words of titles]: an engine looks at every position of the courses, and says where it
// disagrees with what a section says of its end. With words it shows what it thinks of each move.

const nodes = Number(process.env.NODES ?? 400_000)
/**
 * Outer bound of the verdicts, and the score of a position whose mover has no legal move.
 */
const mate = 30_000

/** From red's side, in hundredths of a pawn. The engine counts pieces in endings that nobody can win. */
const verdicts: Record<Verdict, readonly [least: number, most: number]> = {
  红胜: [400, mate], 红优: [70, 700], 均势: [-90, 90], 黑优: [-700, -70], 黑胜: [-mate, -400], 和棋: [-400, 400],
}

const words = process.argv.slice(2)
const engine: Engine = new UciEngine(process.env.ENGINE ? nativeProgram(process.env.ENGINE) : undefined)
await engine.ready
for (const { title, chapters } of courses) {
  for (const section of chapters.flatMap(({ sections }) => sections)) {
    const isWanted = words.length === 0 || words.some((word) => `${title} ${section.id} ${section.title}`.includes(word))
    if (isWanted) await judge(section)
  }
}
engine.close()

async function judge(section: SectionSource): Promise<void> {
  const { start: position, root } = readLine(section)
  if (words.length > 0) {
    console.log(`\n${section.id} ${section.title}`)
    await show(root, position, '')
  }
  const score = await scoreOf(endOf(root, position))
  const [least, most] = verdicts[section.verdict]
  // Both bounds still agree. The ranges overlap: 500 fits 红胜 as well as 红优, while 800 contradicts
  // 红优.
  if (score < least || score > most) {
    console.error(`${section.id} ${section.title}: ${section.verdict}, the engine says ${score}`)
    process.exitCode = 1
  }
}

/** The line first, then what leaves it. */
async function show({ children }: RecordNode, position: Position, indent: string): Promise<void> {
  if (children.length === 0) return
  // What the mover could reach at best; a score after a move that is far from it shows what the
  // move gives away.
  const best = await thoughtsOn(position)
  for (const [index, child] of children.entries()) {
    const after = positionAfter(position, child.step)
    // The main move keeps its indent; each variation and all that follows it stand four spaces
    // deeper.
    const shift = index > 0 ? `${indent}    ` : indent
    console.log(`${shift}${stepToNotation(position, child.step)} ${await scoreOf(after)}  (${best.name} ${best.score})  ${child.note}`)
    await show(child, after, shift)
  }
}

async function thoughtsOn(position: Position): Promise<{ name: string; score: number }> {
  // Having no move loses, in check or not, so the engine isn't asked.
  if (legalMoves(position).length === 0) return { name: '', score: position.side === 'red' ? -mate : mate }
  const [line] = (await engine.search({ position, multiPv: 1, nodes })).at(-1) ?? []
  if (!line) throw new Error('the engine has found nothing')
  // The engine scores for the side to move: 120 with black to move becomes -120.
  return { name: stepToNotation(position, toDigitMove(line.moves[0])), score: position.side === 'red' ? line.score : -line.score }
}

async function scoreOf(position: Position): Promise<number> {
  return (await thoughtsOn(position)).score
}

function endOf(node: RecordNode, position: Position): Position {
  // Follows first children only, so variations have no say in the verdict.
  const [next] = node.children
  return next ? endOf(next, positionAfter(position, next.step)) : position
}
