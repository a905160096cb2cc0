import { disc } from './disc'
import { glyph, onGrid } from './glyph'
import { palette } from './palette'
import { folder } from './picture'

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

export const practice = folder('practice/benefits', {}, Object.entries(benefits).map(([name, sign]) => ({ name, width: 120, height: 120, svg: benefit(sign) })))
