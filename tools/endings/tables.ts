import { tmpdir } from 'node:os'
import path from 'node:path'
import { armiesOfCode } from '@/rules/endings/material-code'
import { materialOf, type Material } from '../../service/endings/material'
import { SolverThreads } from '../../service/endings/threads'
import { TableFiles } from '../../service/endings/table-files'
import { TableMaker } from '../../service/endings/table-maker'
import { TableReader } from '../../service/endings/table-reader'

// The tables (2.4 GB) stay in the system's folder for temporary files, where the next run finds them.

export const files = new TableFiles(path.join(tmpdir(), 'endings'))
export const reader = new TableReader(files, () => Date.now())
const threads = new SolverThreads(3)
const maker = new TableMaker(files, (...step) => threads.run(...step))

/** Solves what the list of classic endings calls so, if nobody has. */
export async function solveEnding(code: string): Promise<{ red: string; material: Material }> {
  const { red, black } = armiesOfCode(code)!
  const material = materialOf(red, black)
  await maker.make(material)
  return { red, material }
}

export function closeTables(): void {
  threads.close()
  reader.close()
}
