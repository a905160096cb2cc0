/*
 * Turns an analysed game's branches into the echarts option that draws its score curve. The
 * builder first converts scores to axis heights in a copy of the context, and the drawing helpers
 * then read those heights. The other branches lie under the shown one, with fault dots on top.
 * Fork pins and phase marks hang on the shown branch's series. The current step stays out of the
 * picture: its key blanks the step, and the place function answers for it separately.
 */
import type { LineSeriesOption } from 'echarts/charts'
import type { ChartSeries } from '@/rules/analysis/chart-series'
import { plyToMoveNumber } from '@/rules/analysis/score-text'
import type { ChartKind, ChartOption, ChartSize } from './chart-kind'
import { evalAxis, evalLabelInterval, heightOnAxis } from './eval-axis'
import { axisPlies, chartContextKey, currentSeries, phasesOf, type ChartContext } from './eval-context'
import { belowPlace, evalPlace, plotMargins } from './eval-place'

type Mark = NonNullable<NonNullable<LineSeriesOption['markPoint']>['data']>[number]
type Label = NonNullable<Mark['label']>
type Point = NonNullable<LineSeriesOption['data']>[number]

const themes = {
  dark: { primary: '#ffffff', secondary: '#dcc5b3', phase: '#dcc5b3', text: '#dcc5b3' },
  light: { primary: '#88695a', secondary: '#a08570', phase: '#9e8267', text: '#735647' },
}

/**
 * The area under the light theme's curve takes these colours, split at the height of score 0.
 */
const ahead = { red: '#b3261e', black: '#333333' }

/** For the numbers left of the axis, in px. */
const labelRoom = 36

/**
 * Shared by the series and their marks, so that nothing here reacts to a pointer or animates.
 */
const unmoved = { silent: true, animation: false, emphasis: { disabled: true } } as const

/** The score along a game: the shown branch above the others, and where the board stands. */
export const evalCurve: ChartKind<ChartContext> = {
  buildOption: buildEvalCurveOption,
  placeOf: evalPlace,
  // The step index is fixed at 0, so moving through the game leaves the key unchanged. Width
  // counts through the label step alone, while height counts in full because the vertical axis is
  // computed from it.
  pictureKey: (context, size) => `${context.theme ?? ''}${labelStep(context, size)}|${size.height}|${chartContextKey({ ...context, currentStepIndex: 0 })}`,
  markedIndex: ({ currentStepIndex }) => currentStepIndex,
  pulls: ({ faults = [] }) => faults.map(({ ply }) => ply),
  // Finds a node for a ply where the shown branch has no score but another has one. Among several
  // such branches the first in order wins.
  nodeAt(context, index) {
    // The type test rejects both null, a ply without a score, and undefined, an index past the
    // branch's end.
    const goesOn = ({ rawY }: ChartSeries) => typeof rawY[index] === 'number'
    if (!context.branches.length || goesOn(currentSeries(context))) return undefined
    return context.branches.find(goesOn)?.nodeIds[index]
  },
}

function labelStep(context: ChartContext, { width }: ChartSize): number {
  return evalLabelInterval(axisPlies(context), width - labelRoom)
}

export function buildEvalCurveOption(given: ChartContext, size: ChartSize): ChartOption | null {
  // Null stays null and so remains a gap; 0 passes through unconverted. The branches are copied,
  // so the caller's context keeps its original values.
  const branches = given.branches.map((branch) => ({ ...branch, rawY: branch.rawY.map((y) => y && heightOnAxis(y)) }))
  const context = { ...given, branches }
  // This has to come before the helpers run: the fault dots, for one, destructure the first branch
  // and would throw on an empty list.
  if (!branches.length) return null
  const isLight = context.theme === 'light'
  const { primary, secondary, phase, text } = themes[isLight ? 'light' : 'dark']
  const plies = axisPlies(context)
  const step = labelStep(context, size)
  const axis = {
    axisLine: { show: true, lineStyle: { color: secondary } },
    axisTick: { show: false },
    splitLine: { show: true, lineStyle: { color: secondary, opacity: 0.2 } },
  }
  const label = { color: text, fontSize: 10 }
  // Scores of all branches go in, not just those of the shown one, so the side lines fit the same
  // axis. The height passed is that of the plot area, without its margins.
  const scores = evalAxis(branches.flatMap(({ rawY }) => rawY.filter((y) => y !== null)), size.height - plotMargins.top - plotMargins.bottom)
  return {
    animation: false,
    backgroundColor: 'transparent',
    // Grows by itself where the scores need more room.
    grid: { left: labelRoom, right: '3%', ...plotMargins },
    xAxis: {
      ...axis,
      type: 'category',
      boundaryGap: false,
      data: Array.from({ length: plies }, (_, ply) => plyToMoveNumber(ply)),
      splitLine: { ...axis.splitLine, interval: (ply: number) => ply % 10 === 0 },
      axisLabel: { ...label, margin: 8, interval: (ply: number) => ply % step === 0 },
    },
    yAxis: {
      ...axis,
      type: 'value',
      ...scores,
      axisLabel: { ...label, margin: 4, ...scores.axisLabel },
    },
    series: [
      { ...line(otherPoints(context), secondary, 1), id: 'others', z: 1 },
      {
        ...line(pointsOf(currentSeries(context), 0, false), primary, 2),
        ...(isLight && { areaStyle: { color: leadColors(currentSeries(context)), opacity: 0.17 } }),
        id: 'current',
        z: 2,
        markPoint: { ...unmoved, z: 0, data: [...forkPins(branches), ...phaseLabels(context)] },
        markLine: {
          ...unmoved,
          z: 0,
          symbol: 'none',
          label: { show: false },
          lineStyle: { type: 'solid', color: phase, width: 1 },
          data: phasesOf(context).map(({ ply }) => ({ xAxis: ply })),
        },
      },
      // Across plies that nobody has looked at.
      ...(isLight ? [{ ...line(pointsOf(currentSeries(context), 0, true), secondary, 1), id: 'bridges', z: 1, lineStyle: { color: secondary, width: 1, type: 'dashed' as const } }] : []),
      { ...line(faultDots(context), primary, 0), id: 'faults', z: 3 },
    ],
  }
}

/**
 * Showing all symbols keeps dots at plies whose axis label is skipped. A width of 0 leaves the
 * dots without a line, as the faults need.
 */
function line(data: Point[], color: string, width: number): LineSeriesOption {
  return { ...unmoved, type: 'line', showAllSymbol: true, data, color, lineStyle: { width, color } }
}

/** Red where red is ahead, dark where black is: of the area between the line and 0. */
function leadColors({ rawY }: ChartSeries) {
  const scores = rawY.filter((y) => y !== null)
  // Including 0 keeps the baseline within the range, and makes both ends 0 when no ply has a
  // score.
  const [top, bottom] = [Math.max(0, ...scores), Math.min(0, ...scores)]
  // The share of the area's height that lies above 0. With a top of 300 and a bottom of -100 it is
  // 300 / 400 = 0.75, so red fills the upper three quarters. A flat curve at 0 would divide by 0,
  // hence the 1.
  const zero = top / (top - bottom || 1)
  const { red, black } = ahead
  // Two stops at the same offset make a hard edge instead of a blend from one colour to the other.
  return {
    type: 'linear' as const, x: 0, y: 0, x2: 0, y2: 1,
    colorStops: [{ offset: 0, color: red }, { offset: zero, color: red }, { offset: zero, color: black }, { offset: 1, color: black }],
  }
}

/**
 * The dots take their heights from the first branch, whichever branch is shown.
 */
function faultDots({ branches: [{ rawY }], faults = [] }: ChartContext): Point[] {
  return faults.map(({ ply, color }) =>
    ({ value: [ply, rawY[ply]], symbol: 'circle', symbolSize: 5, itemStyle: { color } }))
}

/** The branch from one ply on. Plies without a score leave a gap, or are passed over. */
function pointsOf({ rawY, forkAt }: ChartSeries, from: number, bridged: boolean): Point[] {
  return rawY.slice(from).flatMap((y, index) => {
    // The index counts from the slice's start, while the axis and the fork flags count from the
    // game's: with a start of 4, index 1 is ply 5.
    const ply = from + index
    // For heights 10, null, 30 the bridged form keeps plies 0 and 2, which the line then joins.
    // Unbridged, the null point stays and breaks the line.
    if (y === null && bridged) return []
    return [{ value: [ply, y], symbol: forkAt[ply] ? 'circle' : 'none', symbolSize: 6 }]
  })
}

/** What the other branches add. Each move is drawn once, however many branches share it. */
function otherPoints(context: ChartContext): Point[] {
  const current = currentSeries(context)
  // Starting with the shown branch's nodes keeps its moves from being drawn a second time
  // underneath.
  const drawn = new Set(current.nodeIds)
  return context.branches.flatMap((branch) => {
    // The first node not drawn yet. If the shown branch is a, b, c and this one a, b, d, e, the
    // result is 2; a branch that adds nothing gives -1 and is dropped.
    const leaves = branch.nodeIds.findIndex((id) => !drawn.has(id))
    if (leaves < 0) return []
    for (const id of branch.nodeIds.slice(leaves)) drawn.add(id)
    // Starts one ply early so that the line grows out of the shared move. The closing null point
    // separates this branch from the next, since they all share one series.
    return [...pointsOf(branch, Math.max(0, leaves - 1), context.theme === 'light'), { value: [leaves, null] }]
  })
}

/** A text beside a point that isn't drawn itself. */
function textAt(coord: [ply: number, y: number], formatter: string, look: Label, y?: number): Mark {
  // The label shows although its symbol has size 0. A given y is in px and replaces the height
  // from the coordinate, while the ply still sets the horizontal place.
  return { name: '', symbol: 'circle', symbolSize: 0, coord, y, label: { show: true, position: 'right', color: '#fff', ...look, formatter } }
}

/** Numbers the continuations after a fork. */
function forkPins(branches: ChartSeries[]): Mark[] {
  // Branches that share a continuation share its node id, so the set keeps pins from piling up on
  // one point.
  const pinned = new Set<number>()
  return branches.flatMap(({ forkRank, rawY, nodeIds }) =>
    forkRank.flatMap((rank, ply) => {
      const y = rawY[ply]
      // A rank of 0 means no pin, and without a score there is no height to put one at.
      if (!rank || y === null || pinned.has(nodeIds[ply])) return []
      pinned.add(nodeIds[ply])
      return [{
        name: '',
        coord: [ply, y],
        symbol: 'pin',
        symbolSize: 18,
        itemStyle: { color: '#2ba346' },
        label: { show: true, formatter: String(rank), color: '#fff', fontSize: 10 },
      }]
    }))
}

function phaseLabels(context: ChartContext): Mark[] {
  // Starting from null rather than 0 lets a curve wholly below 0 keep its true peak: -40, null,
  // -20 gives -20. A curve without scores falls back to 0.
  const highest = currentSeries(context).rawY.reduce<number | null>((top, y) => (y === null ? top : Math.max(top ?? y, y)), null) ?? 0
  return phasesOf(context).map(({ ply, move, name, side: position }) => {
    if (context.theme === 'light') {
      const look = { position, fontSize: 10, backgroundColor: 'rgba(90, 66, 43, .8)', padding: [2, 4], borderRadius: 2, distance: 2 }
      // The fixed distance from the top wins over the 0 in the coordinate, so these labels stand
      // in one row whatever the scores are.
      return textAt([ply, 0], `${move}(${name})`, look, belowPlace)
    }
    const look = { fontSize: 9, backgroundColor: '#644227', padding: 3, borderRadius: 3, offset: [2, 15] }
    // The dark theme puts its labels at the curve's peak. An ending has its brackets around the
    // whole text, other phases around the name.
    return textAt([ply, highest], name === '残局' ? `(${move}${name})` : `${move}(${name})`, look)
  })
}
