import type { Army } from './army'
import type { Task } from './solver'
import type { Step } from './steps'
import { doubtful, drawn, longest, suspect, tableSize } from './table'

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
  for (let among = drawn; ; among = doubtful) {
    before.set(codes)
    marks.forEach((word, at) => {
      marks[at] = at % 8 === doubtful >> 5 ? word & (1 << (doubtful & 31)) : 0
    })
    await run('doubt', among, { ...task, before })
    while (isPresent(suspect) && (await run('clear')) > 0);
    if (!isPresent(suspect) || (await run('condemn')) === 0) break
    await spread()
  }
  for (let at = 0; at < codes.length; at++) if (codes[at] === doubtful) codes[at] = drawn
  return codes
}

/** Advisors and elephants don't reach the other general. */
function canCheckForEver({ letters }: Army): boolean {
  return /[RNCP]/.test(letters)
}
