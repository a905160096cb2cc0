/*
 * Plays an engine line over a real move tree, with fake timers for the pace and an effect scope so
 * the composables are cleaned up after the test.
 */
import { effectScope } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { useMoveTree } from '@/components/tree/move-tree'
import { startPosition } from '@/rules/position'
import { buildTreeFromServerMoves } from '@/rules/tree/build-tree'
import { useLinePlay } from './line-play'

it('plays an engine line to its end and from there anew, until the game goes on', () => {
  vi.useFakeTimers()
  const scope = effectScope()
  onTestFinished(() => {
    scope.stop()
    vi.useRealTimers()
  })
  const opened = scope.run(() => {
    const game = useMoveTree()
    return { game, line: useLinePlay(game) }
  })
  if (!opened) throw new Error('no scope')
  const { game, line } = opened
  game.tree.loadTree(buildTreeFromServerMoves('7747 1 0 0 7062 2 1 1', [], startPosition))
  const shown = () => [line.index, line.playing]
  const row = { depth: 3, score: 9, scoreDisplay: '9', lineStr: '炮二平五 马８进７' }
  line.open({ ...row, steps: [] })
  expect(line.line).toBeNull()
  line.open({ ...row, steps: ['h2e2', 'h9g7'] })
  // Only the eighth rank is compared. The cannon's move from h to e turns '1C5C1' into '1C2C4';
  // the reply is played elsewhere, so the rank then stays the same.
  expect(line.line?.positions.map((position) => position.split('/')[7])).toEqual(['1C5C1', '1C2C4', '1C2C4'])
  line.step(-1)
  line.togglePlaying()
  vi.advanceTimersByTime(700)
  expect(shown()).toEqual([1, true])
  // Far more than the one tick still needed: the index must stop at 2, the last of three
  // positions.
  vi.advanceTimersByTime(5000)
  expect(shown()).toEqual([2, false])
  line.togglePlaying()
  expect(shown()).toEqual([0, true])
  line.step(1)
  expect(shown()).toEqual([1, false])
  // A move in the game itself must close the line.
  game.tree.next()
  expect(line.line).toBeNull()
})
