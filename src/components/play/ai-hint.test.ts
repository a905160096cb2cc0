/*
 * Checks when a hint uses up one of two allowed uses, with a plain reactive object as the game.
 */
import { expect, it, vi } from 'vitest'
import { effectScope, nextTick, reactive } from 'vue'
import type { AiGame } from './ai-game'
import { useAiHint } from './ai-hint'

vi.mock('@/kit/dialogs', () => ({ toast: vi.fn() }))

it('charges once for the hint at a position, and again after a move', async () => {
  const game = reactive({ position: 'first', mover: 'red' })
  let left = 2
  const scope = effectScope()
  const hint = scope.run(() =>
    useAiHint(game as unknown as AiGame, { view: { aiTipsStep: ['h2e2'] } }, { allows: () => left > 0, count: () => void left-- }))!
  const press = async () => {
    hint.toggle()
    // The hint is counted in a watcher, which has run only after this tick.
    await nextTick()
    return [hint.shown, left]
  }
  // Show, hide, show: the second showing at `first` is already paid for, so `left` stays 1.
  expect([await press(), await press(), await press()]).toEqual([[true, 1], [false, 1], [true, 1]])
  game.position = 'second'
  await nextTick()
  expect([hint.shown, await press(), await press(), await press()]).toEqual([false, [true, 0], [false, 0], [true, 0]])
  game.position = 'third'
  await nextTick()
  // Nothing is left for a new position, so `allows` refuses.
  expect(await press()).toEqual([false, 0])
  scope.stop()
})
