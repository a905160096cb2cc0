import { Solver, type Task } from './solver'

export type Step = 'sort' | 'begin' | 'spread' | 'doubt' | 'clear' | 'condemn'

export interface Order {
  /** The table that is worked on from now on. */
  task?: Task
  step: Step
  code: number
  /** The next row that nobody has taken. */
  next: Int32Array
}

let solver: Solver | null = null
let rows = 0

/** Does a step for the rows that other threads leave; answers the sum of what it counted. */
export function work({ task, step, code, next }: Order): number {
  if (task) {
    solver = new Solver(task)
    rows = task.armies[0].half
  }
  if (!solver) throw new Error('no table to work on')
  const share = Math.max(1, Math.min(64, Math.floor(rows / 64)))
  let count = 0
  for (let start = Atomics.add(next, 0, share); start < rows; start = Atomics.add(next, 0, share)) {
    for (let row = start; row < Math.min(rows, start + share); row++) count += solver[step](row, code) ?? 0
  }
  return count
}

/** The whole step in this thread. */
export async function workAlone(step: Step, code = 0, task?: Task): Promise<number> {
  return work({ step, code, task, next: new Int32Array(new SharedArrayBuffer(4)) })
}
