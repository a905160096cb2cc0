/*
 * Checks the score chart from its context to its keys, series, marker and axes, and the radius of
 * the room radar. Contexts come from two builders over one base: listed for a single line of
 * scores, forked for a game with a variation. Positions in px come from small linear functions, so
 * no chart engine has to run. Expected heights are squashed scores, 10000 times the base-5
 * logarithm of a tenth of the score.
 */
import { describe, expect, it } from 'vitest'
import { scoreSeriesFromBranches, scoreSeriesFromList } from '@/rules/analysis/chart-series'
import { startPosition } from '@/rules/position'
import { createTreeNode } from '@/rules/tree/tree-node'
import { evalAxis, evalAxisLabel, evalLabelInterval } from './eval-axis'
import { chartContextKey, type ChartContext } from './eval-context'
import { buildEvalCurveOption, evalCurve } from './eval-curve'
import { evalPlace } from './eval-place'
import { fitRadarRadius } from './room-radar'

const size = { width: 300, height: 170 }
const base = { currentBranchIndex: 0, currentStepIndex: 2, maxStep: 2, axisLen: 11, phaseMarkers: null }
const listed = (scores: (number | null)[], change?: Partial<ChartContext>): ChartContext =>
  ({ ...base, branches: [scoreSeriesFromList(scores)], ...change })

/** The root, then 1, 2 and 3; a variation leaves at 1 and goes over 4 to 5 and 6. */
function forked(change?: Partial<ChartContext>): ChartContext {
  const nodes = [-1, 0, 1, 2, 1, 4, 5].map((pater, id) => createTreeNode({ id, position: startPosition, pater }))
  for (const node of nodes) {
    // The score tells the node: 200 can only be node 4.
    node.score = 50 * node.id
    // The root's pater is -1, so it is added to no one's children.
    if (node.pater >= 0) nodes[node.pater].child.push(node.id)
  }
  // Branch 0 is the variation, with plies 0 to 4; branch 1 ends at ply 3.
  const branchList = [[0, 1, 4, 5, 6], [0, 1, 2, 3]].map((nodeIds, id) => ({ id, nodeIds }))
  return { ...base, branches: scoreSeriesFromBranches({ branchList, nodes, activeBranchIdx: 0 }) ?? [], ...change }
}

describe('the score chart', () => {
  it('has one key for one picture', () => {
    // A null score joins as nothing, hence the comma right after "B0:". The three zeros are
    // forkAt, then comes forkRank; a missing phase is "_".
    expect(chartContextKey(listed([null, 35, -120]))).toBe('B0:,35,-120#000#0,0,0@s2|m2|a11|bi0|mid_|end_|f')
    expect(chartContextKey(null)).toBe('')
    // The current step is part of chartContextKey but must not change the picture's key, or each
    // step would draw the chart again.
    expect(evalCurve.pictureKey?.(forked({ currentStepIndex: 1 }), size)).toBe(evalCurve.pictureKey?.(forked(), size))
    expect(evalCurve.pictureKey?.(forked({ currentBranchIndex: 1 }), size)).not.toBe(evalCurve.pictureKey?.(forked(), size))
    // A low chart has fewer numbers.
    expect(evalCurve.pictureKey?.(forked(), { ...size, height: 80 })).not.toBe(evalCurve.pictureKey?.(forked(), size))
  })

  it('draws each move once, whatever branches share it', () => {
    const option = buildEvalCurveOption(forked(), size)
    const series = option && Array.isArray(option.series) ? option.series.slice(0, 2) : []
    // Takes just the [ply, height] pairs out of the series data, whatever styles stand beside
    // them.
    const drawn = series.map(({ data }) => JSON.stringify(data).match(/(?<="value":)\[.*?\]/g)?.join(' '))
    // The first series starts at the fork, ply 1, because the way there belongs to the second.
    // Node 4 scores 200, and log5(20) is 1.8614, so it stands at 18614.
    expect(drawn).toEqual(['[1,10000] [2,14307] [3,16826] [2,null]', '[0,0] [1,10000] [2,18614] [3,20000] [4,21133]'])
    expect(buildEvalCurveOption({ ...base, branches: [] }, size)).toBeNull()
  })

  it('shows a line as known only where it is', () => {
    const option = buildEvalCurveOption(listed([0, 50, null, -50], { theme: 'light' }), size)
    const series = option && Array.isArray(option.series) ? option.series : []
    const drawn = ['current', 'bridges'].map((id) => JSON.stringify(series.find((one) => one.id === id)?.data).match(/(?<="value":)\[.*?\]/g)?.join(' '))
    // The current line breaks at the unknown ply 2, while the bridge leaves that ply out and joins
    // 1 to 3.
    expect(drawn).toEqual(['[0,0] [1,10000] [2,null] [3,-10000]', '[0,0] [1,10000] [3,-10000]'])
  })

  it('knows the node beyond the shown line', () => {
    const shown = forked({ currentBranchIndex: 1 })
    // The shown branch ends at ply 3. Ply 4 exists only in the variation, as node 6, and ply 5 in
    // neither.
    expect([3, 4, 5].map((index) => evalCurve.nodeAt?.(shown, index))).toEqual([undefined, 6, undefined])
  })

  it.each<[string, ChartContext, string | undefined, string?]>([
    ['a score', listed([0, 5, -250]), '1-黑优(250)', 'right'],
    ['a step beyond the line', listed([0, 5, 250], { currentStepIndex: 9 }), '1-红优(250)', 'right'],
    ['a missing score', listed([0, 5, null]), undefined],
    ['a missing score of a running game', listed([0, 5], { theme: 'light', currentStepIndex: 3 }), '2-分析中…', 'right'],
    ['the end of the chart', listed(Array<number>(11).fill(20), { currentStepIndex: 10 }), '5-红略优(20)', 'left'],
  ])('tells %s', (_, context, text, side) => {
    // At 30 px a ply, ply 10 lies on the right edge of the 300 px, so its text goes to the left.
    const { box } = evalPlace(context, size, ([ply]) => [30 * ply, 50])
    // Without a box both values are undefined, which is why that row names no side.
    expect([box?.text, box?.side]).toEqual([text, side])
  })

  it('goes behind the name of a phase', () => {
    const phaseMarkers = { midGameAt: 20, endGameAt: 58 }
    // At 5 px a ply the phase lines stand at 100 and 290 px. The ending begins past 0.85 of 60
    // plies, so its name is left of its line: ply 50 is behind it, ply 45 isn't.
    const gaps = [20, 21, 31, 33, 45, 50].map((currentStepIndex) =>
      evalPlace(listed(Array<number>(60).fill(0), { theme: 'light', phaseMarkers, currentStepIndex }), size, ([ply]) => [5 * ply, 50]).line.gap !== undefined)
    expect(gaps).toEqual([false, true, true, false, false, true])
  })

  it('has room for what decides a game, and none beyond a mate', () => {
    const numbers = (scores: number[], room: number) => {
      const { min, max, interval, axisLabel } = evalAxis(scores, room)
      return Array.from({ length: (max - min) / interval + 1 }, (_, index) => axisLabel.formatter(min + index * interval)).join(' ')
    }
    expect(numbers([], 130)).toBe('-50 0 50')
    // 3000 needs one band above zero; -49744 is cut to -40000, four bands below. Five bands in 230
    // px leave 46 px each, so the step stays fine.
    expect(numbers([3000, -21_000, -49_744], 230)).toBe('杀棋 -1250 -250 -50 0 50')
    // Eight bands in 60 px would have 7.5 px each, under the 15 needed, so the step doubles.
    expect(numbers([49_744, -49_744], 60)).toBe('杀棋 -250 0 250 杀棋')
  })

  it('numbers its axes', () => {
    // Rounding comes before the factor of ten: 5 ** 1.5 is 11.18, which gives 110.
    expect([0, 5000, 15_000, -15_000, Number.NaN].map(evalAxisLabel)).toEqual(['0', '20', '110', '-110', ''])
    expect([11, 46, 47, 226, 227].map((plies) => evalLabelInterval(plies))).toEqual([2, 2, 4, 10, 20])
    // Side by side on a narrow screen, too.
    expect([46, 121, 601].map((plies) => evalLabelInterval(plies, 240))).toEqual([4, 8, 60])
  })
})

it('fits the room radar between its names', () => {
  const names = ['中局(80)', '开局(75)', '残局(-)', '将杀(60)', '对方(70)']
  expect([[300, 230], [200, 200], [150, 120]].map(([width, height]) => fitRadarRadius(width, height, names))).toEqual([78, 37, 30])
})
