import { availableParallelism } from 'node:os'
import { spread } from './spread'
import { faultsOfTables } from './table-check'
import { readTables, type Row } from './table-files'

// tsx tools/puzzles/prove.ts [workers]: proves every level of the tables, in some minutes
const tables = readTables()
const faults = faultsOfTables(tables)
// the long ones first, so that no core works alone at the end
const rows = tables.flat().reverse()
let proved = 0

await spread<Row, string | null>({
  module: new URL('./row-proof.ts', import.meta.url).href,
  workers: Number(process.argv[2] ?? availableParallelism()),
  next: () => rows.shift() ?? null,
  done(fault, { position, mate }) {
    if (fault) faults.push(`${position} ${mate}: ${fault}`)
    else proved++
  },
})

for (const fault of faults) console.error(fault)
console.log(`${proved} levels proved, ${faults.length} faults`)
process.exitCode = faults.length > 0 ? 1 : 0
