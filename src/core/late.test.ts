/*
 * Checks that `renewed` merges the calls made during a run into one further run.
 */
import { expect, it } from 'vitest'
import { renewed } from './late'

it('runs once more, however often it was called meanwhile, and everybody waits for that', async () => {
  const runs: (() => void)[] = []
  const refresh = renewed(() => new Promise((resolve) => runs.push(resolve)))
  const all = [refresh(), refresh(), refresh()]
  expect(runs).toHaveLength(1)
  runs[0]?.()
  await expect.poll(() => runs.length).toBe(2)
  runs[1]?.()
  await Promise.all(all)
  void refresh()
  // Nothing was running any more, so this call started its run at once.
  expect(runs).toHaveLength(3)
})
