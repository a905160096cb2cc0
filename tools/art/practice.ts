import { disc } from './disc'
import { glyph, onGrid } from './glyph'
import { palette } from './palette'
import { folder } from './picture'
import { tile, type Tint } from './tint'

const layouts = '<rect x="3.5" y="3.5" width="7" height="7" rx="1.5"/><rect x="13.5" y="3.5" width="7" height="7" rx="1.5"/><rect x="3.5" y="13.5" width="7" height="7" rx="1.5"/><circle cx="17" cy="17" r="3.5"/>'
const lessonSearch = '<circle cx="10.5" cy="10.5" r="7.5"/><path d="M16 16L21 21M8.8 7.5V13.5L13.5 10.5z"/>'

const tiles: Record<string, [sign: string, tint: Tint]> = {
  data: ['school', 'purple'],
  analyse: ['chart-dots', 'indigo'],
  open: ['binary-tree', 'yellow'],
  cate: [layouts, 'green'],
  canjuku: ['puzzle', 'indigo'],
  player: ['user-star', 'purple'],
  compete: ['trophy', 'yellow'],
  lesson: [lessonSearch, 'green'],
  aiplayer: ['building-pavilion', 'indigo'],
}

const benefits = {
  engine: 'cpu',
  analyse: 'chart-dots',
  tips: 'bulb',
  regret: 'arrow-back-up',
  guide: 'school',
  library: 'cloud',
  collect: 'star',
  export: 'file-export',
}

/** A benefit of the membership: a piece with its sign cut in. */
function benefit(sign: string): string {
  const at = { x: 57, y: 50, size: 56 }
  return `${disc({ x: 57, y: 50, radius: 47, shadow: false })}
    ${onGrid('<circle cx="12" cy="12" r="11.5"/>', { ...at, size: 82, colour: palette.bronze, stroke: 0.7 })}
    ${glyph(sign, { ...at, x: 58, y: 52, colour: '#FFF8E6' })}${glyph(sign, { ...at, colour: palette.woodDeep })}`
}

export const practice = [
  ...folder('practice', {}, Object.entries(tiles).map(([name, [sign, tint]]) => ({ name, width: 108, height: 108, svg: tile(sign, tint) }))),
  ...folder('practice/benefits', {}, Object.entries(benefits).map(([name, sign]) => ({ name, width: 120, height: 120, svg: benefit(sign) }))),
]
