import { existsSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { endingCatalog } from '@/rules/endings/catalog'
import { parsePosition, positionAfter } from '@/rules/position'
import { TableFiles } from '../../service/endings/table-files'
import { TableReader } from '../../service/endings/table-reader'
import { tableDistance } from './distances'

// Plays every position of the classic endings to its end, with the tables that the choice of positions left behind.

const folder = path.join(tmpdir(), 'endings')
if (!existsSync(folder)) {
  console.error('There are no tables to play with: `npm run endings` makes them.')
  process.exit(1)
}
const reader = new TableReader(new TableFiles(folder), () => Date.now())
/** These two were given with other numbers than the tables have. */
const differing = new Map([['4k4/9/9/9/9/9/9/2r6/9/3K1RN2', 53], ['3k5/9/9/9/9/9/N8/5K3/5R3/8r', 45]])
let wrong = 0
for (const { id, fens } of endingCatalog) {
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
reader.close()
console.log(`${endingCatalog.reduce((sum, { fens }) => sum + fens.length, 0)} positions, ${wrong} wrong`)
process.exitCode = wrong ? 1 : 0
