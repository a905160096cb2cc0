/*
 * Gathers small groups of icons, each a record from file name to drawing, and turns them into one
 * folder of pictures. Badges and settings are drawn at their final size; the friends signs are
 * first drawn on the icon grid and enlarged by onGrid when the list is made. The keys are file
 * names, so their spelling counts.
 */
import { automata } from './automata'
import { glyph, onGrid, type Glyph } from './glyph'
import { lettering } from './lettering'
import { palette } from './palette'
import { folder } from './picture'
import { piece } from './piece'

/**
 * Fills a square picture: 60 gives a sign of size 60 around the point 30, 30.
 */
const whole = (size: number, colour: string): Glyph => ({ x: size / 2, y: size / 2, size, colour })

/** A provider's sign in white on its colour, for 15 px. */
const badge = (colour: string, sign: string) => `<circle cx="27" cy="27" r="27" fill="${colour}"/>${sign}`
/**
 * Drawn around 0, 0 with its tail at the lower left; size is a factor, so 1.2 makes the 22 units
 * of its body about 26 px wide.
 */
const bubble = (x: number, y: number, size: number, colour: string) =>
  `<path transform="translate(${x} ${y}) scale(${size})" d="M0-9A11 9 0 1 1-4 8.5L-9 11L-8 6A11 9 0 0 1 0-9z" fill="${colour}"/>`
const spots = (...points: [number, number, number][]) => points.map(([x, y, r]) => `<circle cx="${x}" cy="${y}" r="${r}" fill="${palette.wechat}"/>`).join('')

/**
 * In weixin the second bubble is mirrored by x → 72 - x, which leaves its middle at 36 and only
 * moves the tail to the right. Its outline has the colour of the ground and so parts it from the
 * first bubble.
 */
const badges = {
  weixin: badge(palette.wechat, `${bubble(22, 22, 1.2, '#fff')}${spots([18, 19, 1.9], [27, 19, 1.9])}
    <g stroke="${palette.wechat}" stroke-width="2.5">${`<g transform="translate(72 0) scale(-1 1)">${bubble(36, 33, 0.98, '#fff')}</g>`}</g>${spots([32, 31, 1.6], [40, 31, 1.6])}`),
  QQ: badge(palette.qq, `<path d="M27 8Q38 8 38 21L43 32Q45 38 42 38L39 35Q38 39 36 41Q40 44 36 45H28H26H18Q14 44 18 41Q16 39 15 35L12 38Q9 38 11 32L16 21Q16 8 27 8z" fill="#fff"/>
    <path d="M18.5 26Q27 31 35.5 26" fill="none" stroke="${palette.qq}" stroke-width="3" stroke-linecap="round"/><circle cx="23" cy="17" r="2" fill="${palette.qq}"/><circle cx="31" cy="17" r="2" fill="${palette.qq}"/>`),
  apple: badge('#1A1A1A', glyph('brand-apple', { ...whole(54, '#fff'), y: 26, size: 38, filled: true })),
  huawei: badge('#C9302C', lettering('华', { x: 27, y: 27, size: 36, fill: '#fff' })),
}

const line = palette.accent
/**
 * Without stroke="none" the shape would inherit the line of the drawing around it.
 */
const red = (d: string) => `<path d="${d}" fill="${palette.inkRed}" stroke="none"/>`
/**
 * The body reaches from 2.5 to 15.5, so a shift of 0 leaves room for a mark on the right, and 6 on
 * the left.
 */
const person = (x: number) => `<g transform="translate(${x} 0)"><circle cx="9" cy="7.5" r="4" fill="${palette.woodPaper}"/><path d="M2.5 20.5v-1.5a5 5 0 0 1 5-5h3a5 5 0 0 1 5 5v1.5z" fill="${palette.woodPaper}"/></g>`
/**
 * Lies around 0, 0, so that a translate sets its middle.
 */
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

/**
 * The size is only noted, not applied: each drawing must already fill a square of that many
 * pixels.
 */
const same = (size: number, drawings: Record<string, string>) => Object.entries(drawings).map(([name, svg]) => ({ name, width: size, height: size, svg }))

/**
 * With folder's density of 3, a picture of 144 px stands for 48 CSS pixels.
 */
export const velkIcons = folder('velk-icons', {}, [
  ...same(54, badges),
  ...same(144, Object.fromEntries(Object.entries(friends).map(([name, drawing]) => [name, onGrid(drawing, whole(144, line))]))),
  { name: 'friend_battle', width: 264, height: 264, svg: opponents },
  ...same(60, settings),
  ...same(72, { message: glyph('bell', whole(72, palette.lineIcon)) }),
  ...same(360, automata),
])
