import { onGrid } from './glyph'
import { palette } from './palette'
import type { Picture } from './picture'
import { piece } from './piece'

const boardSearch = '<path d="M3.5 3.5H18.5M3.5 8.5H18.5M3.5 13.5H9M3.5 18.5H9M3.5 3.5V18.5M8.5 3.5V18.5M13.5 3.5V8.5M18.5 3.5V8.5"/><circle cx="15" cy="15" r="4.5"/><path d="M18.3 18.3L21.5 21.5"/>'

const search = `
  <circle cx="74" cy="80" r="58" fill="${palette.woodPlate}" opacity=".35" style="filter:blur(5px)"/>
  <circle cx="72" cy="69" r="62" fill="${palette.accent}"/>
  <circle cx="72" cy="69" r="60.5" fill="none" stroke="#fff" stroke-opacity=".35" stroke-width="2"/>
  ${onGrid(boardSearch, { x: 72, y: 69, size: 76, colour: '#fff' })}`

const lines = Array.from({ length: 4 }, (_, i) => `M96 ${96 + 62 * i}H${420 - 26 * i}M${96 + 62 * i} 96V${316 - 22 * i}`).join('')

/** The small corners around the point of a cannon. */
const cannonPoint = [-1, 1].flatMap((dx) => [-1, 1].map((dy) => `M${158 + 20 * dx} ${220 + 8 * dy}h${-12 * dx}v${12 * dy}`)).join('')

/** The corner of an empty board, running out into the page, with one piece left on it. */
const empty = `
  <defs>
    <radialGradient id="out" cx="90" cy="70" r="330" gradientTransform="translate(0 12) scale(1.1 .84)" gradientUnits="userSpaceOnUse"><stop offset=".2" stop-color="#fff"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient>
    <mask id="fading"><rect width="480" height="360" fill="url(#out)"/></mask>
  </defs>
  <g mask="url(#fading)">
    <path d="M60 360V72Q60 60 72 60H480V360z" fill="#F0DFC6"/>
    <path d="${lines}M84 340V84H460${cannonPoint}" fill="none" stroke="#C9B08F" stroke-width="3"/>
  </g>
  <g opacity=".62">${piece(14, { x: 282, y: 203, radius: 50 })}</g>`

export const lesson: Picture[] = [
  { path: 'lesson/search.png', width: 144, height: 144, density: 3, ground: 'page', svg: search },
  { path: 'lesson-empty.png', width: 480, height: 360, density: 3, ground: 'page', svg: empty },
]
