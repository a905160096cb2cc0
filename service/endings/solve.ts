import type { Army } from './army'
import type { Task } from './solver'
import type { Step } from './steps'
import { longest, suspect, tableSize } from './table'

export type Run = (step: Step, code?: number, task?: Task) => Promise<number>

/** Fills the table of two armies; `below` are the tables that captures lead to. */
export async function solve(armies: Task['armies'], below: Task['below'], run: Run): Promise<Uint8Array> {
  const codes = new Uint8Array(new SharedArrayBuffer(tableSize(...armies)))
  const marks = new Int32Array(new SharedArrayBuffer(4 * (16 * armies[0].half + 8)))
  const task: Task = { armies, codes, below, marks, before: null }
  const isPresent = (code: number): boolean => (marks[marks.length - 8 + (code >> 5)]! & (1 << (code & 31))) !== 0
  const spread = async (): Promise<void> => {
    for (let code = 1; code <= longest; code++) if (isPresent(code)) await run('spread', code)
  }
  await run('sort', 0, task)
  await run('begin')
  await spread()
  if (!armies.every(canCheckForEver)) return codes

  // Who holds only by endless checks has lost; that decides more positions, and these again others.
  const before = new Uint8Array(new SharedArrayBuffer(codes.length))
  for (;;) {
    before.set(codes)
    marks.fill(0)
    await run('doubt', 0, { ...task, before })
    if (!isPresent(suspect)) return codes
    while (await run('clear') > 0);
    if (await run('condemn') === 0) return codes
    await spread()
  }
}

/** Advisors and elephants don't reach the other general. */
function canCheckForEver({ letters }: Army): boolean {
  return /[RNCP]/.test(letters)
}
