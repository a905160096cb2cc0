import { carving, type CarvedPart } from './carving'
import { glyph, onGrid, type Glyph } from './glyph'
import { lettering } from './lettering'
import { palette } from './palette'
import { folder } from './picture'
import { piece } from './piece'

const whole = (size: number, colour: string): Glyph => ({ x: size / 2, y: size / 2, size, colour })

/** A provider's sign in white on its colour, for 15 px. */
const badge = (colour: string, sign: string) => `<circle cx="27" cy="27" r="27" fill="${colour}"/>${sign}`
const bubble = (x: number, y: number, size: number, colour: string) =>
  `<path transform="translate(${x} ${y}) scale(${size})" d="M0-9A11 9 0 1 1-4 8.5L-9 11L-8 6A11 9 0 0 1 0-9z" fill="${colour}"/>`
const spots = (...points: [number, number, number][]) => points.map(([x, y, r]) => `<circle cx="${x}" cy="${y}" r="${r}" fill="${palette.wechat}"/>`).join('')

const badges = {
  weixin: badge(palette.wechat, `${bubble(22, 22, 1.2, '#fff')}${spots([18, 19, 1.9], [27, 19, 1.9])}
    <g stroke="${palette.wechat}" stroke-width="2.5">${`<g transform="translate(72 0) scale(-1 1)">${bubble(36, 33, 0.98, '#fff')}</g>`}</g>${spots([32, 31, 1.6], [40, 31, 1.6])}`),
  QQ: badge(palette.qq, `<path d="M27 8Q38 8 38 21L43 32Q45 38 42 38L39 35Q38 39 36 41Q40 44 36 45H28H26H18Q14 44 18 41Q16 39 15 35L12 38Q9 38 11 32L16 21Q16 8 27 8z" fill="#fff"/>
    <path d="M18.5 26Q27 31 35.5 26" fill="none" stroke="${palette.qq}" stroke-width="3" stroke-linecap="round"/><circle cx="23" cy="17" r="2" fill="${palette.qq}"/><circle cx="31" cy="17" r="2" fill="${palette.qq}"/>`),
  apple: badge('#1A1A1A', glyph('brand-apple', { ...whole(54, '#fff'), y: 26, size: 38, filled: true })),
  huawei: badge('#C9302C', lettering('华', { x: 27, y: 27, size: 36, fill: '#fff' })),
}

const line = palette.accent
const red = (d: string) => `<path d="${d}" fill="${palette.inkRed}" stroke="none"/>`
const person = (x: number) => `<g transform="translate(${x} 0)"><circle cx="9" cy="7.5" r="4" fill="${palette.woodPaper}"/><path d="M2.5 20.5v-1.5a5 5 0 0 1 5-5h3a5 5 0 0 1 5 5v1.5z" fill="${palette.woodPaper}"/></g>`
const heart = 'M0 4.3C-3 2-4.5.3-4.5-1.6A2.4 2.4 0 0 1 0-2.7A2.4 2.4 0 0 1 4.5-1.6C4.5.3 3 2 0 4.3z'

/** The friends page: quiet line drawings with one red accent. */
const friends = {
  my_fllow: `${person(0)}<g transform="translate(18.5 9)">${red(heart)}</g>`,
  fllow_me: `${person(6)}<g transform="translate(5 9)">${red(heart)}</g>`,
  black_list: `${person(0)}<path d="M16.5 6.5l5 5M21.5 6.5l-5 5" stroke="${palette.inkRed}"/>`,
}

/** Two friends at one board. */
const opponents = piece(7, { x: 74, y: 70, radius: 66 }) + piece(14, { x: 162, y: 142, radius: 72 })

const settings = {
  calculating_power: glyph('cpu', whole(60, palette.woodInk)),
  time: glyph('hourglass', whole(60, palette.woodInk)),
  xiangqi: onGrid(`<circle cx="12" cy="12" r="9.5"/>${lettering('棋', { x: 12, y: 12, size: 12, fill: palette.woodInk, more: 'stroke="none"' })}`, whole(60, palette.woodInk)),
  chart: glyph('chart-bar', whole(60, palette.woodInk)),
}

const light = '#FFE9B8'
const redLacquer = '#B8291F'
const darkWood = '#C8955A'
const visor = '#4A3222'
const whiteHair = '#FBF4E6'
const drawn = (d: string, colour: string, width: number) => `<path d="${d}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`
const smile = drawn('M38 65Q48 71 58 65', palette.woodDeep, 3.5)

/** The computer, by what it wears behind and before its head, and the look on its face. */
function automaton({ behind, before = [], look }: { behind: CarvedPart[]; before?: CarvedPart[]; look: string }): string {
  return `<rect width="360" height="360" fill="#E3C79D"/>
    <g transform="translate(20 17) scale(3.333)">${carving([
      { d: 'M28 74H68L80 110H16z', colour: darkWood },
      ...behind,
      { d: 'M14 46V58', width: 9, colour: darkWood },
      { d: 'M82 46V58', width: 9, colour: darkWood },
      { d: 'M28 24H68Q78 24 78 34V66Q78 76 68 76H28Q18 76 18 66V34Q18 24 28 24z' },
      { d: 'M32 36H64Q70 36 70 42V50Q70 56 64 56H32Q26 56 26 50V42Q26 36 32 36z', colour: visor },
      ...before,
    ])}${look}</g>`
}

const eyes = (radius: number) => `<g fill="${light}"><circle cx="37" cy="46" r="${radius}"/><circle cx="59" cy="46" r="${radius}"/></g>`
const antenna = [{ d: 'M48 26V12', width: 4, colour: palette.bronze }, { d: 'M48 10v.01', width: 11, colour: redLacquer }]

/** From who learns to walk to the old master. */
const automata = {
  computer_novice: automaton({
    behind: [
      { d: 'M48 26V13', width: 3, colour: '#6E8F4A' },
      { d: 'M48 14Q34 16 31 3Q46 1 48 14z', colour: '#8DAE62' },
      { d: 'M48 14Q62 16 65 3Q50 1 48 14z', colour: '#8DAE62' },
    ],
    look: `${eyes(6.5)}<g fill="${visor}"><circle cx="38.5" cy="44.5" r="2.6"/><circle cx="60.5" cy="44.5" r="2.6"/></g>
      <path d="M40 63H56Q55 72 48 72Q41 72 40 63z" fill="${palette.woodDeep}"/>`,
  }),
  computer_img: automaton({ behind: antenna, look: eyes(5) + smile }),
  computer_expert: automaton({
    behind: [...antenna, { d: 'M79 29L91 24M79 30L92 34', width: 4.5, colour: redLacquer }],
    before: [{ d: 'M18.5 29.5H77.5', width: 5, colour: redLacquer }],
    look: eyes(5.5) + drawn('M31 39.4L43 42M65 39.4L53 42', visor, 4.5) + drawn('M39 66Q50 70 57.5 63.5', palette.woodDeep, 3.5),
  }),
  computer_master: automaton({
    behind: [
      { d: 'M32 15L65 9', width: 3, colour: palette.gold },
      { d: 'M48 12v.01', width: 16, colour: whiteHair },
      { d: 'M43 22H53', width: 4.5, colour: redLacquer },
    ],
    before: [
      { d: 'M27 62Q38 60 48 64Q58 60 69 62Q68 82 48 98Q28 82 27 62z', colour: whiteHair },
      { d: 'M42 35Q32 29 23 36Q19 41 20 49', width: 4.5, colour: whiteHair },
      { d: 'M54 35Q64 29 73 36Q77 41 76 49', width: 4.5, colour: whiteHair },
    ],
    look: drawn('M32.5 48Q37.5 43 42.5 48M53.5 48Q58.5 43 63.5 48', light, 3.2)
      + drawn('M42.5 69.5Q48 72.5 53.5 69.5', palette.woodDeep, 2.8) + drawn('M39 78Q41 84 45 88M57 78Q55 84 51 88', '#D9C7A6', 1.8),
  }),
}

const same = (size: number, drawings: Record<string, string>) => Object.entries(drawings).map(([name, svg]) => ({ name, width: size, height: size, svg }))

export const velkIcons = folder('velk-icons', {}, [
  ...same(54, badges),
  ...same(96, Object.fromEntries(Object.entries(friends).map(([name, drawing]) => [name, onGrid(drawing, whole(96, line))]))),
  { name: 'friend_battle', width: 264, height: 264, svg: opponents },
  ...same(60, settings),
  ...same(72, { message: glyph('bell', whole(72, palette.lineIcon)) }),
  ...same(360, automata),
])
