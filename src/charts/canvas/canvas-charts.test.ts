/*
 * Tests the canvas charts without a browser, by what they write and stroke. A fake pen takes the
 * place of the drawing context and records texts and lines; clearing it empties the records, so
 * the expectations see the newest picture alone. The score chart is driven through its public
 * methods, the radar and the rating line by direct calls.
 */
import { describe, expect, it } from 'vitest'
import { scoreSeriesFromList } from '@/rules/analysis/chart-series'
import type { ChartContext } from '../eval-context'
import { drawGradeLineCanvas } from './grade-line-canvas'
import { MpEvalChart } from './mp-eval-chart'
import type { Pen } from './pen'
import { drawRadarCanvas } from './radar-canvas'

/** Remembers the texts of the newest picture and where its lines begin. */
function fakePen() {
  const texts: string[] = []
  const strokes: { color: unknown; width: number; pieces: number }[] = []
  let pieces = 0
  const nothing = () => {}
  const pen: Pen = {
    arc: nothing, closePath: nothing, fill: nothing, fillRect: nothing, lineTo: nothing, roundRect: nothing, setTransform: nothing, strokeRect: nothing,
    fillStyle: '', font: '', globalAlpha: 1, lineWidth: 1, strokeStyle: '', textAlign: 'left', textBaseline: 'top',
    // A path's moveTo calls are counted from here until its stroke, so a line with a gap shows as
    // two pieces.
    beginPath: () => void (pieces = 0),
    moveTo: () => void (pieces += 1),
    stroke: () => void strokes.push({ color: pen.strokeStyle, width: pen.lineWidth, pieces }),
    // Empties the arrays in place, because the tests hold references to these same two arrays.
    clearRect: () => void (texts.length = strokes.length = 0),
    fillText: (text) => void texts.push(text),
    // Six pixels a character make the widths of label boxes predictable.
    measureText: (text) => ({ ...noMeasure, width: 6 * text.length }),
  }
  return { pen, texts, strokes }
}

const noMeasure: TextMetrics = {
  width: 0, actualBoundingBoxAscent: 0, actualBoundingBoxDescent: 0, actualBoundingBoxLeft: 0, actualBoundingBoxRight: 0,
  alphabeticBaseline: 0, emHeightAscent: 0, emHeightDescent: 0, fontBoundingBoxAscent: 0, fontBoundingBoxDescent: 0,
  hangingBaseline: 0, ideographicBaseline: 0,
}

function chartOf(scores: (number | null)[], change?: Partial<ChartContext>) {
  const drawn = fakePen()
  const chart = new MpEvalChart()
  // This already draws once without a context; setCtx then clears that picture and draws the
  // wanted one.
  chart.init({ width: 0, height: 0, getContext: () => drawn.pen }, { width: 300, height: 130 })
  chart.setCtx({
    branches: [scoreSeriesFromList(scores)], currentBranchIndex: 0, currentStepIndex: 2, maxStep: 2, axisLen: 11, phaseMarkers: null, ...change,
  })
  return { ...drawn, chart }
}

describe('the score chart on a canvas', () => {
  it('draws its axes without a game, and nothing without a canvas', () => {
    const { chart, texts } = chartOf([])
    chart.setCtx(null)
    expect(texts).toEqual(['-14', '-12', '0', '12', '14', '0', '1', '2', '3', '4', '5'])
    // A zero width is refused before the stored size changes.
    expect(chart.resize(0, 100)).toBe(false)
    chart.destroy()
    // After destroy there is no context to hit and no canvas to resize, and a missing canvas makes
    // init fail.
    expect([chart.hitTest(20), chart.resize(300, 130), new MpEvalChart().init(null)]).toEqual([null, false, false])
  })

  // Step 9 is held to the last index, 2. The missing score is tested on a light page because the
  // dark one writes no text for it. Ply 61 gives move 30, as the half is dropped.
  it.each<[string, (number | null)[], Partial<ChartContext>, string]>([
    ['a score', [0, 5, -250], {}, '1-黑优(250)'],
    ['an even position', [0, 5, 0], {}, '1-均势(0)'],
    ['a step beyond the line', [0, 5, 250], { currentStepIndex: 9 }, '1-红优(250)'],
    ['a missing score', [0, 5, null], { theme: 'light' }, '1-分析中…'],
    ['the ending', [0, 5, null], { phaseMarkers: { midGameAt: null, endGameAt: 61 }, axisLen: 70 }, '(30残局)'],
    ['the ending on a light page', [0], { phaseMarkers: { midGameAt: null, endGameAt: 61 }, axisLen: 70, theme: 'light' }, '30(残局)'],
  ])('tells %s', (_, scores, change, text) => {
    expect(chartOf(scores, change).texts).toContain(text)
  })

  it('breaks the line at a gap, and bridges it on a light page', () => {
    const lineOf = (theme: 'light' | 'dark', color: string) =>
      chartOf([0, 50, null, 50], { theme }).strokes.find((stroke) => stroke.color === color && stroke.width === 2)?.pieces
    expect([lineOf('dark', '#ffffff'), lineOf('light', '#88695a')]).toEqual([2, 1])
  })

  it('finds the ply under a finger, and the node where another line goes on', () => {
    const branches = [[0, 10], [0, 10, 20]].map((scores) => scoreSeriesFromList(scores))
    const { chart } = chartOf([], { branches })
    // The plot starts at 9 and is 282 wide for 11 plies, 28.2 each: 65 gives 56 / 28.2, rounded to
    // ply 2. The shown line has no score there, so the second line's node is named. At ply 10 no
    // line has a score, so no node is.
    expect([-50, 37, 65, 900].map((x) => chart.hitTest(x))).toEqual([{ xIndex: 0 }, { xIndex: 1 }, { xIndex: 2, nodeId: 2 }, { xIndex: 10 }])
  })
})

it('names the corners of the radar and the days of a rating history', () => {
  const { pen, texts } = fakePen()
  drawRadarCanvas(pen, 300, 230, { middleFen: 80, redKaijuFen: 75, canFen: 0, jsz: 60, blackKaijuFen: 70, canFenS: '-', jszS: '60' })
  expect(texts).toEqual(['中局(80)', '开局(75)', '残局(-)', '将杀(60)', '对方(70)'])
  drawGradeLineCanvas(pen, 300, 120, { dataX: ['1日', '2日', '3日', '4日', '5日', '6日'], dataY: [1500, 1500, 1500, 1500, 1500, 1500] })
  // Equal ratings are widened to 1490 to 1510 and then by a tenth on both sides, which gives steps
  // of 6 from 1488 to 1512. Six days make every second one named, and the last as well.
  expect(texts).toEqual(['1488', '1494', '1500', '1506', '1512', '1日', '3日', '5日', '6日'])
  drawGradeLineCanvas(pen, 300, 120, null)
  expect(texts).toEqual([])
})
