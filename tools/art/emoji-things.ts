/*
 * Draws ten objects as SVG text. `carving` makes the solid bodies, and highlights, stars and small
 * marks are appended after it so that they lie on top. The number 100 is lettering instead, drawn
 * twice with the index as its layer: dark at y 38, then red at 35, which gives it a thickness of
 * 3.
 */
import { carving } from './carving'
import { emojiInk, emojiLine } from './emoji-face'
import { lettering } from './lettering'
import { palette } from './palette'

/**
 * The darkest of these reds is written out again in the lower layer of the 100 and in the line
 * between the lips, so a change of `wall` has to be carried there.
 */
const lacquer = { colour: '#B8291F', edge: '#7E1510', wall: '#5E0F0B' }
const shine = (d: string) => emojiLine(d, 4, '#F0A08F')
/**
 * Each upper arc spans a chord of 36.9, just under its diameter of 37. With end points further
 * apart the arc no longer fits, and the renderer enlarges its radius.
 */
const heart = 'M46 80C20 60 10 46 10 32A18.5 18.5 0 0 1 46 24A18.5 18.5 0 0 1 82 32C82 46 72 60 46 80z'

const star = (x: number, y: number, r: number, turn = 0) => {
  // Ten points, 36 degrees apart, the first straight up when `turn` is 0. Even ones lie on the
  // radius and odd ones at .4 of it, which makes five rays: `star(33, 27, 10)` starts at 33.0 17.0
  // and goes on to 35.4 23.8. `turn` is in radians.
  const points = Array.from({ length: 10 }, (_, i) => {
    const angle = (i * Math.PI) / 5 - Math.PI / 2 + turn
    const reach = i % 2 ? r * 0.4 : r
    return `${(x + reach * Math.cos(angle)).toFixed(1)} ${(y + reach * Math.sin(angle)).toFixed(1)}`
  })
  return `<path d="M${points.join('L')}z" fill="#F6CE4A"/>`
}

/**
 * One sword, slanting down to the right. The copy in `things` has 92 - x for x, so the two cross
 * at x 46.
 */
const sword = [
  { d: 'M20 14L24 12L66 56L60 62L18 18z', colour: '#DDE3E6' },
  { d: 'M54 68L72 50', width: 5.5, colour: palette.gold },
  { d: 'M67 63L78 74', width: 6.5, colour: palette.wall },
]

/** In the order of the characters: ❤️ 💔 💯 💣 💩 💢 💋 🇨🇳 💨 ⚔ */
export const things = [
  carving([{ d: heart }], lacquer) + shine('M20 32q1-9 10-11'),
  carving([{ d: 'M44 24A18.5 18.5 0 0 0 8 33C8 47 19 61 42 79L36 62L46 52L36 41z' }, { d: 'M52 22A18.5 18.5 0 0 1 86 33C86 47 76 61 50 79L46 63L56 52L45 39z' }], lacquer)
    + shine('M18 33q1-9 10-11'),
  ['#5E0F0B', lacquer.colour].map((fill, top) =>
    `<g transform="translate(46 ${38 - 3 * top}) rotate(-8)">${lettering('100', { x: 0, y: 0, size: 50, fill, more: `stroke="${fill}" stroke-width="2.5" stroke-linejoin="round"` })}
    ${emojiLine('M-34 29Q0 23 36 25M-22 40Q4 35 26 36', 6, fill)}</g>`).join(''),
  carving([{ d: 'M60 26Q68 10 80 18', width: 3, colour: '#C79A62' }, { d: 'M50 24L62 34', width: 12, colour: '#5C4A3E' }, { d: 'M10 54A29 29 0 0 1 68 54A29 29 0 0 1 10 54z' }],
    { colour: '#41332A', edge: '#1E1510', wall: '#120C08' })
    + emojiLine('M20 48q3-12 14-15', 4, '#A38F7F') + emojiLine('M82 6v5M92 18h-4M90 8l-4 4M86 26l-2-3', 3.2, palette.gold),
  carving([{ d: 'M22 72H72', width: 19 }, { d: 'M28 54H64', width: 18 }, { d: 'M36 37H56', width: 16 }, { d: 'M42 26Q52 26 50 14', width: 8 }],
    { colour: '#A26B3A', edge: '#6A3F1D', wall: '#4B2A11' })
    + `<g fill="#FFFDF6"><circle cx="36" cy="50" r="7"/><circle cx="58" cy="50" r="7"/></g><g fill="${emojiInk}"><circle cx="37" cy="51" r="3.2"/><circle cx="57" cy="51" r="3.2"/></g>`
    + emojiLine('M34 67q13 11 26 0', 4.4, '#FFFDF6'),
  carving(['M14 36Q36 38 38 14', 'M56 14Q56 36 80 36', 'M80 56Q58 56 56 80', 'M14 56Q36 56 38 80'].map((d) => ({ d, width: 8 })), lacquer),
  carving([{ d: 'M8 42Q24 22 36 22Q43 22 46 27Q49 22 56 22Q68 22 86 42Q66 74 47 74Q26 74 8 42z' }], lacquer)
    + emojiLine('M16 42Q32 44 46 40Q60 44 78 42', 5, '#5E0F0B') + shine('M28 31q4-3 8-3') + shine('M36 60q8 5 18 3'),
  carving([{ d: 'M14 12V84', width: 4.5, colour: '#C79A62' }, { d: 'M19 14Q36 8 52 14T86 14V60Q70 66 52 60T19 60z', colour: '#C8281E' }])
    + star(33, 27, 10) + star(48, 18, 3.6, 0.3) + star(54, 25, 3.6, 0.1) + star(54, 34, 3.6) + star(48, 41, 3.6, 0.3),
  carving([{ d: 'M34 34Q32 20 46 20Q54 10 66 18Q80 18 80 32Q90 40 82 52Q80 66 66 64Q54 74 46 64Q32 64 34 50Q26 42 34 34z' }], { colour: '#F4EFE4', edge: '#8C8072', wall: '#B3A793' })
    + emojiLine('M8 30H22M5 43H20M10 56H22', 5, '#A2937F') + emojiLine('M46 44q0-10 10-10t10 9t-8 8', 3.6, '#A2937F'),
  carving(sword, { transform: 'translate(92 0) scale(-1 1)' }) + carving(sword),
]
