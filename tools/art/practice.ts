import { glyph } from './glyph'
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

/** A benefit of the membership, on the piece that stands beside links: 44 px wide, with its shadow in a picture of 56. */
function benefit(sign: string): string {
  const at = { x: 28, y: 25 }
  const circle = (radius: number, look: string, { x, y } = at) => `<circle cx="${x}" cy="${y}" r="${radius}" ${look}/>`
  return `<g transform="scale(3)">
    ${circle(21, `fill="${palette.woodPlate}" opacity=".35" style="filter:blur(2.5px)"`, { x: 28.5, y: 30 })}
    ${circle(22, 'fill="#B98449"', { x: 28, y: 28 })}
    ${circle(22, 'fill="#F3DFBA"')}
    ${circle(19, `fill="url(#face)" stroke="${palette.inkBlack}" stroke-width=".9"`)}
    ${glyph(sign, { ...at, size: 22, colour: palette.inkBlack })}</g>`
}

export const practice = folder('practice/benefits', {}, Object.entries(benefits).map(([name, sign]) => ({ name, width: 168, height: 168, svg: benefit(sign) })))
