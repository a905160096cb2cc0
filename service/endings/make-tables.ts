import type { Material } from './material'
import type { Run } from './solve'
import { workAlone } from './steps'
import { TableFiles } from './table-files'
import { TableMaker } from './table-maker'
import { SolverThreads } from './threads'

export interface MakeOrder {
  folder: string
  material: Material
  threads: number
}

/** Below so many positions a table is done before other threads would be awake. */
const forOneThread = 2e6

export async function makeTables({ folder, material, threads: count }: MakeOrder): Promise<void> {
  const opened: SolverThreads[] = []
  let isSmall = true
  const run: Run = (step, code, task) => {
    if (task) isSmall = task.codes.length < forOneThread
    if (isSmall) return workAlone(step, code, task)
    if (opened.length === 0) opened.push(new SolverThreads(count))
    return opened[0]!.run(step, code, task)
  }
  try {
    await new TableMaker(new TableFiles(folder), run).make(material)
  } finally {
    for (const threads of opened) threads.close()
  }
}
