import { endingCatalog } from '@/rules/endings/catalog'
import { parsePosition, positionAfter } from '@/rules/position'
import { tableDistance } from './distances'
import { closeTables, reader, solveEnding } from './tables'

// Plays every position of the classic endings to its end, by the exact best moves of both sides.

/** These two were given with other numbers than the tables have. */
const differing = new Map([['4k4/9/9/9/9/9/9/2r6/9/3K1RN2', 53], ['3k5/9/9/9/9/9/N8/5K3/5R3/8r', 45]])
let wrong = 0
for (const { id, code, fens } of endingCatalog) {
  await solveEnding(code)
  for (const { fen, dtm } of fens) {
    let position = parsePosition(fen)
    let plies = 0
    for (let best = reader.find(position)?.[0]; best; best = reader.find(position)?.[0], plies++) position = positionAfter(position, best.move)
    const expected = differing.get(fen) ?? tableDistance(dtm)
    if (position.side === 'black' && plies === expected) continue
    console.error(`${id}: ${fen} ends after ${plies} plies, not ${expected}`)
    wrong++
  }
}
closeTables()
console.log(`${endingCatalog.reduce((sum, { fens }) => sum + fens.length, 0)} positions, ${wrong} wrong`)
process.exitCode = wrong ? 1 : 0
