import type { Picture } from './picture'
import { piece } from './piece'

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
  { path: 'lesson-empty.png', width: 480, height: 360, density: 3, ground: 'page', svg: empty },
]
