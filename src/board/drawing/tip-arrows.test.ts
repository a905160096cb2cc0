/*
 * Checks where labels land on arrows that share one head: on the target first, then pulled back in
 * order until the discs no longer overlap.
 */
import { describe, expect, it } from 'vitest'
import { distance, spreadTipArrowLabels } from './tip-arrows'

const head = { x: 400, y: 400 }
const from = (x: number, y: number, label = '1') => ({ tail: { x, y }, head, label })

describe('labels of arrows', () => {
  it('stand on their targets and give way to earlier ones', () => {
    const [first, second, third] = spreadTipArrowLabels([from(400, 100), from(100, 400), from(400, 700)], 15)
    expect(first.circle).toEqual(head)
    // With radius 15 two centres must be 30 apart, so the second label moves from 400 to 370.
    expect(second.circle).toEqual({ x: 370, y: 400 })
    expect(third.circle && distance(third.circle, head)).toBeCloseTo(30)
    expect(third.circle && second.circle && distance(third.circle, second.circle)).toBeGreaterThanOrEqual(30)
  })

  it('stay on their arrow however many there are', () => {
    // The arrow is 78 long, so no pull exceeds 78 - 15 = 63.
    const crowd = spreadTipArrowLabels(Array.from({ length: 6 }, () => from(400, 478)), 15)
    expect(crowd.at(-1)?.circle).toEqual({ x: 400, y: 463 })
  })

  it('are missing on arrows without a label or a length', () => {
    expect(spreadTipArrowLabels([from(100, 400, ''), from(400, 400)], 15).map(({ circle }) => circle)).toEqual([null, null])
  })
})
