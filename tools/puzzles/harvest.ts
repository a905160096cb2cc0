/*
 * Looks for puzzles on several workers for a number of minutes and adds what they find to the
 * pool. Each new task is made from the pool as it stands at that moment, so finds steer the search
 * towards the sources and mate lengths that still lack puzzles.
 */
import type { Pool } from './pool'
import type { Puzzle, Source } from './puzzle'
import { Random } from './random'
import { spread } from './spread'
import type { Task } from './task'

/** How many puzzles of each source and mate length give enough to choose from. */
const goals: Record<Source, Record<number, number>> = {
  attack: { 1: 80, 2: 500, 3: 750, 4: 650, 5: 720, 6: 750, 7: 300 },
  variation: { 7: 300, 8: 450, 9: 180, 10: 140, 11: 140, 12: 30 },
  game: { 1: 50, 2: 480, 3: 740, 4: 600, 5: 400 },
  check: { 2: 40, 5: 40 },
}
const taskSeconds = 20

export async function harvest(pool: Pool, workers: number, minutes: number): Promise<void> {
  const random = new Random(Date.now())
  const end = performance.now() + 60_000 * minutes
  await spread<Task, Puzzle[]>({
    module: new URL('./task.ts', import.meta.url).href,
    workers,
    // The time is looked at only when a task is asked for; one handed out just before the end
    // still carries its full seconds.
    next: () => (performance.now() < end ? nextTask(pool.puzzles, random) : null),
    done: (puzzles) => pool.add(puzzles),
  })
}

function nextTask(puzzles: readonly Puzzle[], random: Random): Task | null {
  const tasks: Task[] = []
  for (const source of ['attack', 'variation', 'game', 'check'] as const) {
    // With 79 attacks that mate in 1, that length is still wanted; with 80 it no longer is. Goals
    // are no limits: tasks already under way may go beyond them.
    const wanted = Object.keys(goals[source]).map(Number).filter((mate) => {
      return puzzles.filter((puzzle) => puzzle.source === source && puzzle.mate === mate).length < goals[source][mate]
    })
    if (wanted.length === 0) continue
    const parent = source === 'variation' ? pickParent(puzzles, random.pick(wanted), random) : undefined
    // Variations wait until the pool has a puzzle to start from; the other sources go on
    // meanwhile.
    if (source === 'variation' && !parent) continue
    tasks.push({ source, wanted, parent, seconds: taskSeconds, seed: random.below(2 ** 31) })
  }
  // By chance among the sources that lack something, however much each of them lacks.
  return tasks.length > 0 ? random.pick(tasks) : null
}

/** A puzzle somewhat shorter than the wanted one, whose family has given the fewest others. */
function pickParent(puzzles: readonly Puzzle[], length: number, random: Random): Puzzle | undefined {
  const children = new Map<string, number>()
  // Adding 0 for other sources gives each family an entry, so that those without variations count
  // as the fewest.
  for (const { family, source } of puzzles) children.set(family, (children.get(family) ?? 0) + Number(source === 'variation'))
  // For a wanted length of 8 these are puzzles of 5 to 7 moves, variations among them.
  const parents = puzzles.filter(({ mate }) => mate < length && mate >= length - 3)
  // Without parents this is `Infinity`, `best` stays empty and the result is undefined.
  const fewest = Math.min(...parents.map(({ family }) => children.get(family) ?? 0))
  const best = parents.filter(({ family }) => children.get(family) === fewest)
  return best.length > 0 ? random.pick(best) : undefined
}
