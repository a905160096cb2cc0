import type { ChartKind, ChartOption, ChartSize } from './chart-kind'
import { estimateLabelWidth } from './label-width'

/** How both sides played a finished game, each from 0 to 100. */
export interface SettleRadar {
  middleFen: number
  redKaijuFen: number
  canFen: number
  jsz: number
  blackKaijuFen: number
  /** As shown: a game without an ending or a mate has "-". */
  canFenS: string
  jszS: string
}

export const roomRadar: ChartKind<SettleRadar> = { buildOption: buildRoomRadarOption }

/** What stands at the five corners. */
export function radarNames({ middleFen, redKaijuFen, canFenS, jszS, blackKaijuFen }: SettleRadar): string[] {
  return [`中局(${middleFen})`, `开局(${redKaijuFen})`, `残局(${canFenS})`, `将杀(${jszS})`, `对方(${blackKaijuFen})`]
}

export function buildRoomRadarOption(radar: SettleRadar, { width, height }: ChartSize): ChartOption {
  const { middleFen, redKaijuFen, canFen, jsz, blackKaijuFen } = radar
  const names = radarNames(radar)
  const lineStyle = { color: 'rgba(255,255,255,0.3)' }
  return {
    animation: false,
    radar: {
      center: ['50%', '54%'],
      radius: fitRadarRadius(width, height, names),
      splitNumber: 3,
      axisNameGap: 15,
      axisName: { color: '#FFF', fontWeight: 'bold', fontSize: 11 },
      splitArea: { areaStyle: { color: ['rgba(255,255,255,0.2)'] } },
      splitLine: { lineStyle },
      axisLine: { lineStyle },
      indicator: names.map((name) => ({ name, min: 0, max: 100 })),
    },
    series: {
      type: 'radar',
      silent: true,
      symbol: 'none',
      lineStyle: { color: '#eeb524' },
      areaStyle: { color: 'rgba(246,200,11,0.49)' },
      data: [{ name: '综合棋力', value: [middleFen, redKaijuFen, canFen, jsz, blackKaijuFen] }],
    },
  }
}

const degree = Math.PI / 180
const edge = 2
const nameGap = 15
const nameHeight = 14

/**
 * The largest radius that leaves room for the five names: one stands above, two beside it 18° above the middle, two
 * 54° below.
 */
export function fitRadarRadius(width: number, height: number, names: readonly string[]): number {
  const widest = (...places: number[]) => Math.max(...places.map((place) => estimateLabelWidth(names[place] ?? '')))
  const centreY = 0.54 * height
  const fit = Math.min(
    (width / 2 - edge - widest(1, 4)) / Math.cos(18 * degree),
    (width / 2 - edge - widest(2, 3)) / Math.cos(54 * degree),
    centreY - edge - nameHeight,
    (height - centreY - edge - nameHeight / 2) / Math.sin(54 * degree),
  ) - nameGap
  return Math.floor(Math.min((Math.min(width, height) / 2) * 0.68, Math.max(30, fit)))
}
