/*
 * Solves each ending of the catalogue, picks one board for each of its distances, and writes all
 * of them as a source file. solveEnding has to come first, because choose reads the finished
 * tables through files and reader. The file is written after the loop, so an ending without a
 * fitting position throws and leaves the old file as it was.
 */
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { endingCatalog } from '@/rules/endings/catalog'
import { formatFenBoard, parseFenBoard } from '@/rules/fen'
import type { Material } from '../../service/endings/material'
import { findCandidates } from './candidates'
import { distances, tableDistance } from './distances'
import { rate, study, type Lesson } from './lesson'
import { closeTables, files, reader, solveEnding } from './tables'

// Chooses the positions of the classic endings anew.

/** The first and the last ending keep their positions. */
const given = ['p-vs-k', 'rn-vs-r']
const finalists = 12

const texts: string[] = []

for (const { id, code, fens } of endingCatalog) {
  console.log(`${id}: ${code}`)
  const { red, material } = await solveEnding(code)
  const boards = given.includes(id) ? fens.map(({ fen }) => parseFenBoard(fen)) : choose(id, red, material)
  // Pairs boards with distances by index, so both must keep the same order.
  texts.push(`  '${id}': \`${boards.map((board, at) => `\n    ${distances[id]![at]} ${formatFenBoard(board)}`).join('')}\`,\n`)
}
closeTables()
writeFileSync(path.resolve(import.meta.dirname, '../../src/rules/endings/positions.ts'), `/**
 * By ending: boards with red to move, each behind its distance to mate in plies, the nearest first. Made by
 * \`npm run endings\`.
 */
export const endingPositions: Readonly<Record<string, string>> = {
${texts.join('')}}
`)

function choose(id: string, red: string, material: Material) {
  const wanted = distances[id]!.map(tableDistance)
  const candidates = findCandidates(files, material, red, wanted)
  const chosen: Lesson[] = []
  for (const distance of wanted) {
    // Rating takes one look into the table, but study walks the whole line to its end; hence only
    // the best 12 are studied.
    const lessons = candidates.get(distance)!
      .map((board) => ({ board, worth: rate(reader, board) }))
      .sort((a, b) => b.worth - a.worth)
      .slice(0, finalists)
      .map(({ board, worth }) => study(reader, board, worth))
    // Worth 4 with likenesses of 1.2 and 0.9 to boards already chosen leaves 1.9.
    const freshness = (lesson: Lesson): number => lesson.worth - chosen.reduce((sum, other) => sum + likeness(lesson, other), 0)
    const [best] = lessons.sort((a, b) => freshness(b) - freshness(a))
    if (!best) throw new Error(`${id}: no position is ${distance} plies from mate`)
    console.log(`  ${distance}: ${formatFenBoard(best.board)} (${best.worth.toFixed(1)})`)
    chosen.push(best)
  }
  return chosen.map(({ board }) => board)
}

/** The share of what they have in common, weighted against a position's worth. */
function likeness(one: Lesson, other: Lesson): number {
  // Six common traits in sets of 10 and 12 cost 3 * 6 / 12 = 1.5; equal sets cost 3.
  const common = [...one.traits].filter((trait) => other.traits.has(trait)).length
  return (3 * common) / Math.max(one.traits.size, other.traits.size)
}
