/*
 * Pins the card's text for missing, negative, fractional and textual rates, and for zero rounds.
 */
import { expect, it } from 'vitest'
import { recordCardDesc } from './record-card'

it.each([
  [{ round: 0 }, 'AI吻合度：暂无'],
  [{ round: 40, redAi: 85.4 }, '40回合，AI吻合度：85% VS -'],
  [{ round: 40, redAi: -1, blackAi: '60' }, '40回合，AI吻合度：- VS 60%'],
])('describes a game %o', (facts, text) => {
  expect(recordCardDesc(facts)).toBe(text)
})
