import { constants, setPriority } from 'node:os'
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
  /** Somebody looks at such an ending. */
  isAwaited: boolean
}

/** Below so many positions a table is done before other threads would be awake. */
const forOneThread = 2e6

/** Everything else goes first, from now on: not every system lets a process take that back. */
const makeWay = (): void => setPriority(constants.priority.PRIORITY_BELOW_NORMAL)

/** On a busy machine whoever waits for a small table would wait for minutes if it made way, too. */
export async function makeTables({ folder, material, threads: count, isAwaited }: MakeOrder): Promise<void> {
  if (!isAwaited) makeWay()
  const opened: SolverThreads[] = []
  let isSmall = true
  const run: Run = (step, code, task) => {
    if (task) isSmall = task.codes.length < forOneThread
    if (isSmall) return workAlone(step, code, task)
    if (opened.length === 0) {
      // They are as patient as the thread that opens them.
      makeWay()
      opened.push(new SolverThreads(count))
    }
    return opened[0]!.run(step, code, task)
  }
  try {
    await new TableMaker(new TableFiles(folder), run).make(material)
  } finally {
    for (const threads of opened) threads.close()
  }
}
