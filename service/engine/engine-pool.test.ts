/*
 * Tests how the pool shares out engines, using ones that search until the test finishes or crashes
 * them, so the order of events is in the test's hands. `openPool` keeps the engines in the order
 * of their opening, and its `run` sends in a named search and notes in `ends` what came of it.
 * Results travel through promises, so a test awaits `settled` before it looks.
 */
import { expect, it } from 'vitest'
import { startFen } from '@/rules/position'
import { EnginePool, type Urgency } from './engine-pool'
import { readPosition } from './position'
import type { Engine, Lines, Search } from './search'

const position = readPosition(startFen)
const line: Lines = [{ depth: 1, score: 0, moves: ['h2e2'] }]

/** Searches until it is told what came of them. */
class SlowEngine implements Engine {
  ready = Promise.resolve()
  running = ''
  closed = false
  finish: (lines: Lines[]) => void = () => {}
  crash: (error: Error) => void = () => {}
  found: Lines[] = [line]

  search({ only }: Search): Promise<Lines[]> {
    this.running = only?.[0] ?? ''
    return new Promise((resolve, reject) => {
      this.finish = resolve
      this.crash = reject
    })
  }

  stop(): void {
    this.finish(this.found)
  }

  close(): void {
    this.closed = true
  }
}

/** All engines are open, except the last ones when `opening` says how they fare. */
async function openPool(size: number, opening: (() => Promise<void>)[] = []) {
  const engines: SlowEngine[] = []
  const pool = new EnginePool(() => {
    const engine = new SlowEngine()
    // The length is read before the new engine is added: with size 2 and one opening, engine 0
    // looks up index -1 and stays ready at once, while engine 1 gets index 0.
    engine.ready = opening[engines.length - (size - opening.length)]?.() ?? engine.ready
    engines.push(engine)
    return engine
  }, size, { addressOf: (owner) => `at ${owner % 10}` })
  const ends: string[] = []
  function run(name: string, urgency: Urgency, signal?: AbortSignal, owner = 1): void {
    pool.run({ position, multiPv: 1, only: [name] }, { urgency, owner, signal }).then(
      (lines) => ends.push(lines ? name : `${name} dropped`),
      () => ends.push(`${name} failed`),
    )
  }
  // A finished engine keeps the name of its last search, so a name here doesn't prove that it is
  // still busy.
  const running = () => engines.filter((engine) => !engine.closed).map((engine) => engine.running)
  const settled = () => new Promise((resolve) => setImmediate(resolve))
  pool.prepare(size - opening.length)
  await settled()
  return { engines, ends, pool, run, running, settled }
}

it('gives a move the engine of the least urgent search, which hands over what it has', async () => {
  const { engines, ends, run, running, settled } = await openPool(2)
  run('look', 'analysis')
  run('study', 'deepening')
  run('review', 'review')
  await settled()
  expect([running(), ends]).toEqual([['look', 'review'], ['study']])

  // Move 1 stops the review and move 2 the look, the least urgent first, so engine 1 is free first
  // and takes move 1. Move 3 finds both already making way and has to wait.
  run('move 1', 'move')
  run('move 2', 'move')
  run('move 3', 'move')
  run('late review', 'review')
  await settled()
  expect([running(), ends]).toEqual([['move 2', 'move 1'], ['study', 'review', 'look']])
  engines[0]!.finish([line])
  await settled()
  expect(running()).toEqual(['move 3', 'move 1'])
})

it('begins a search again that had found nothing yet', async () => {
  const { engines, ends, run, running, settled } = await openPool(1)
  run('look', 'analysis')
  // Stopped with an empty list, the look goes back to the queue and doesn't resolve.
  engines[0]!.found = []
  run('move', 'move')
  await settled()
  expect([running(), ends]).toEqual([['move'], []])
  engines[0]!.finish([line])
  await settled()
  expect([running(), ends]).toEqual([['look'], ['move']])
})

// What is left must be at least the smaller of 500 ms and half the movetime: 500 for 15,000, but
// 125 for 250. Hardly any time passes before the move comes, so both go on.
it.each([15_000, 250])('lets a search of %d ms go on after it had to make way', async (movetime) => {
  const { engines, ends, pool, run, running, settled } = await openPool(1)
  const found = pool.run({ position, multiPv: 1, movetime, only: ['study'] }, { urgency: 'deepening', owner: 1, persists: true })
  engines[0]!.found = [[{ ...line[0]!, depth: 9 }]]
  run('move', 'move')
  await settled()
  expect(running()).toEqual(['move'])
  engines[0]!.finish([line])
  await settled()
  expect([running(), ends]).toEqual([['study'], ['move']])
  // The second part reaches only depth 1; the pool keeps the depth 9 from before.
  engines[0]!.finish([line])
  expect(await found).toEqual([[{ ...line[0]!, depth: 9 }]])
})

it('drops what nobody waits for, running or waiting', async () => {
  const { ends, run, running, settled } = await openPool(1)
  const [first, second] = [new AbortController(), new AbortController()]
  run('first', 'move', first.signal)
  run('second', 'move', second.signal)
  run('third', 'move')
  // The second still waits and resolves to null at once. The first is running, so its engine is
  // stopped, and the aborted signal turns what it hands over into null.
  second.abort()
  first.abort()
  await settled()
  expect([running(), ends]).toEqual([['third'], ['second dropped', 'first dropped']])
})

it('lets nobody’s many searches keep the others waiting', async () => {
  const { engines, ends, run, running, settled } = await openPool(2)
  for (let index = 0; index < 60; index++) run('greedy', 'move', undefined, 1)
  run('patient', 'move', undefined, 2)
  await settled()
  // Two run and 50 may wait, so 60 - 2 - 50 = 8 are refused.
  expect(ends).toEqual(Array(8).fill('greedy failed'))
  engines[0]!.finish([line])
  await settled()
  expect(running()).toEqual(['patient', 'greedy'])
})

it('lets no address keep the others waiting, however many want something there, and nobody who was there first', async () => {
  const { engines, run, running, settled } = await openPool(1)
  // Forty owners, 101 to 491, share the address `at 1` with owner 11; owner 502 is at `at 2`.
  for (let owner = 101; owner < 501; owner += 10) run(`flood ${owner}`, 'move', undefined, owner)
  run('neighbour', 'move', undefined, 11)
  run('other', 'move', undefined, 502)
  const next: string[] = []
  for (let turn = 0; turn < 3; turn++) {
    engines[0]!.finish([line])
    await settled()
    next.push(...running())
  }
  expect(next).toEqual(expect.arrayContaining(['neighbour', 'other']))
})

it('replaces an engine that crashes, and gives up a search that crashes two', async () => {
  const { engines, ends, run, running, settled } = await openPool(1)
  run('deadly', 'move')
  run('next', 'move')
  engines[0]!.crash(new Error('crashed'))
  await settled()
  // One crash is below the limit of two, so the deadly search waits again, here behind the next
  // one.
  expect([engines[0]!.closed, running()]).toEqual([true, ['next']])
  engines[1]!.finish([line])
  await settled()
  engines[1]!.crash(new Error('crashed'))
  await settled()
  expect(ends).toEqual(['next', 'deadly failed'])
  run('after', 'move')
  await settled()
  expect(running()).toEqual(['after'])
})

it('lets no search wait for an engine that is still being opened, unless there is no other', async () => {
  // The second engine never gets ready, so both searches must end on the first; the count of 2
  // shows that the other was opened all the same.
  const { engines, ends, run, settled } = await openPool(2, [() => new Promise(() => {})])
  run('first', 'move')
  run('second', 'move')
  for (let turn = 0; turn < 2; turn++) {
    engines[0]!.finish([line])
    await settled()
  }
  expect([ends, engines.length]).toEqual([['first', 'second'], 2])

  // Nothing is prepared here: the search itself opens the only engine, and its failure rejects
  // whoever waits.
  const broken = await openPool(1, [() => Promise.reject(new Error('no engine'))])
  broken.run('third', 'move')
  await settled()
  expect(broken.ends).toEqual(['third failed'])
})
