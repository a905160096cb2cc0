/*
 * Runs one writer through repeated, forced and timed pushes, with a clock moved by hand.
 */
import { expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import { idleChart, type ChartCommand } from './command'
import { createChartCmdMirror } from './command-writer'

it('numbers its commands and leaves out what the chart shows already', async () => {
  const page: { chartCmd: ChartCommand<string> } = { chartCmd: idleChart }
  const clock = new ManualClock()
  const chart = createChartCmdMirror(page, { cmdField: 'chartCmd', dedupCtxKey: (text: string) => text, clock })
  const push = (chartCtx: string, forceNotMerge?: boolean) => chart.pushSetOption({ chartCtx }, { forceNotMerge })

  // The empty key is written but doesn't replace "a" as the last key, so the fifth push is still a
  // repeat. Four writes make seq 4.
  expect([push('a'), push('a'), push('', false), push('a', true), push('a'), push('b')]).toEqual([true, false, true, true, false, true])
  expect(page.chartCmd).toEqual({ seq: 4, action: 'setOption', chartCtx: 'b', forceNotMerge: false })

  chart.markForceNotMergeOnce()
  // The mark is used up by the first push.
  expect([push('b'), push('b')]).toEqual([true, false])
  expect(page.chartCmd).toMatchObject({ seq: 5, forceNotMerge: true })

  chart.markForceNotMergeWindow(100)
  await clock.advance(99)
  expect(push('b')).toBe(true)
  // At exactly 100 the window is over, and "b" is a repeat again.
  await clock.advance(1)
  expect(push('b')).toBe(false)
  chart.destroy()
  expect(page.chartCmd).toEqual({ seq: 7, action: 'destroy' })
})
