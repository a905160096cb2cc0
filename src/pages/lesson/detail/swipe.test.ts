/*
 * Feeds plain objects in place of pointer events to the swipe listeners and compares the steps
 * that `turn` hears.
 */
import { expect, it, vi } from 'vitest'
import { useSwipe } from './swipe'

it.each([
  ['leafs on when flat enough', [[-60, 40]], [1]],
  ['goes back', [[100, 0]], [-1]],
  ['is too short', [[-59, 0]], []],
  ['is too steep', [[-100, 70]], []],
  ['has begun as scrolling', [[-4, 4], [-4, 6], [-200, 6]], []],
])('%s', (_, way, turns) => {
  const turn = vi.fn()
  const swipe = useSwipe(turn)
  // Offsets count from the touch at 200, 300; -60 and 40 just pass, as 60 is 1.5 times 40.
  const finger = ([x = 0, y = 0]: readonly number[] = []) => ({ clientX: 200 + x, clientY: 300 + y, isPrimary: true })
  swipe.pointerdown({ ...finger(), pointerType: 'touch' })
  for (const point of way) swipe.pointermove(finger(point))
  swipe.pointerup(finger(way.at(-1)))
  expect(turn.mock.calls.flat()).toEqual(turns)
})
