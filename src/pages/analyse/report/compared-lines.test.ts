/*
 * Drives the compared lines together with a real board owner and checks what the user would
 * notice. `open` builds both in one effect scope from lists of steps, and the tests then toggle,
 * step or hand over the board under fake timers. A call of `seen` also empties the collected
 * toasts, so its last entry holds just what was said since the call before.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, reactive, type EffectScope } from 'vue'
import type { ComparedMove, MoveCompare } from '@/rules/analysis/move-compare'
import { formatIccsMove } from '@/rules/move-text'
import { startPosition } from '@/rules/position'
import { useBoardOwner } from './board-owner'
import { useComparedLines } from './compared-lines'

/**
 * `vi.mock` is lifted above the imports, so the list its factory uses has to be lifted too.
 */
const toasts = vi.hoisted((): string[] => [])
vi.mock('@/kit/dialogs', () => ({ toast: (text: string) => toasts.push(text) }))

let scope: EffectScope
beforeEach(() => {
  vi.useFakeTimers()
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

/**
 * With `ai` null the played move counts as redundant and there is no engine line to lay out.
 */
function open(actual: string[], ai: string[] | null) {
  const move = (steps: string[]): ComparedMove => ({ moveCn: '', score: 0, line: { from: startPosition, steps } })
  const compare: MoveCompare = { actual: { ...move(actual), grade: null }, ai: ai && move(ai), redundant: !ai, hold: 'black' }
  const opened = scope.run(() => {
    const board = useBoardOwner()
    return { board, lines: useComparedLines(reactive({ compare }), board) }
  })
  if (!opened) throw new Error('no scope')
  const { board, lines } = opened
  return { board, lines, seen: () => [board.owner, lines.kind, formatIccsMove(lines.lastMove?.from, lines.lastMove?.to), lines.playing, toasts.splice(0).join()] }
}

it('plays a line to its end, with a pause, and then anew', () => {
  const { lines, seen } = open(['h2e2', 'h9g7', 'h0g2'], null)
  lines.toggle('ai')
  expect(seen()).toEqual(['game', null, '', false, '无更多招法'])
  // The toggle makes h2e2 at once, the tick after 1000 ms makes h9g7, and the second toggle
  // pauses, so the next 5000 ms change nothing.
  lines.toggle('actual')
  vi.advanceTimersByTime(1000)
  lines.toggle('actual')
  vi.advanceTimersByTime(5000)
  expect(seen()).toEqual(['line', 'actual', 'h9g7', false, ''])
  lines.toggle('actual')
  expect(seen()).toEqual(['line', 'actual', 'h0g2', true, ''])
  vi.advanceTimersByTime(5000)
  expect(seen()).toEqual(['line', 'actual', 'h0g2', false, '已到最后'])
  // At the end, index 3 of four positions, a toggle starts from 0 again and makes h2e2 straight
  // away.
  lines.toggle('actual')
  expect(seen()).toEqual(['line', 'actual', 'h2e2', true, ''])
})

it('goes back to where the line begins, which is the game for the move that was played', () => {
  const { lines, seen } = open(['h2e2'], ['b2e2', 'h9g7'])
  lines.step('ai', 1)
  expect([lines.position.split('/')[7], ...seen()]).toEqual(['4C2C1', 'line', 'ai', 'b2e2', false, ''])
  lines.step('ai', -1)
  expect(seen()).toEqual(['line', 'ai', '', false, '已到最前'])
  lines.step('actual', 1)
  lines.step('actual', 1)
  expect(seen()).toEqual(['line', 'actual', 'h2e2', false, '已到最后'])
  // Back at index 0 the played line releases the board, which runs its `close` and clears the
  // kind; the engine's line above kept the board there.
  lines.step('actual', -1)
  expect(seen()).toEqual(['game', null, '', false, '已到最前'])
})

it('leaves the board to whoever takes it, and an analysis to itself', () => {
  const { board, lines, seen } = open(['h2e2', 'h9g7'], null)
  const ended = vi.fn()
  lines.toggle('actual')
  expect(board.take('autoPlay', ended)).toBe(true)
  expect(seen()).toEqual(['autoPlay', null, '', false, ''])
  board.follow({ analysing: true })
  // While the analysis has the board, the toggle is refused with a toast and `release` does
  // nothing.
  lines.toggle('actual')
  board.release()
  expect([ended.mock.calls.length, ...seen()]).toEqual([1, 'analysis', null, '', false, 'AI 分析中，请稍候'])
  board.follow({ analysing: false })
  // No timer is left, so losing the board has stopped the ticker as well.
  expect([board.owner, vi.getTimerCount()]).toEqual(['game', 0])
})
