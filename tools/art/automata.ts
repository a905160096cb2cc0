/*
 * Draws the four faces of the computer as SVG text, 360 units square. What differs between them
 * goes through one function, which puts the parts in painting order: body, things behind the head,
 * ears, head, visor, things before the head. The carving gives those parts their wood, wall and
 * shadow; the look is laid over it as flat paint.
 */
import { carving, type CarvedPart } from './carving'
import { palette } from './palette'

const light = '#FFE9B8'
const redLacquer = '#B8291F'
const darkWood = '#C8955A'
const visor = '#4A3222'
const whiteHair = '#FBF4E6'
/**
 * For features of the face: a bare line, without the edge and wall that a carved part gets.
 */
const drawn = (d: string, colour: string, width: number) => `<path d="${d}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`

/** The computer, by what it wears behind and before its head, and the look on its face. */
function automaton({ behind, before = [], look }: { behind: CarvedPart[]; before?: CarvedPart[]; look: string }): string {
  // The parts are drawn on a field of 96 units. Enlarged 3.333 times it is 320 wide, so moving it
  // by 20 leaves the same margin left and right.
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

/**
 * The eyes mirror each other about x = 48, the middle of the head, and lie at half the height of
 * the visor, which runs from 36 to 56. A radius near 10 would touch its edges.
 */
const eyes = (radius: number) => `<g fill="${light}"><circle cx="37" cy="46" r="${radius}"/><circle cx="59" cy="46" r="${radius}"/></g>`
/**
 * The second part is a line of almost no length: its round ends make a ball 11 across.
 */
const antenna = [{ d: 'M48 26V12', width: 4, colour: palette.bronze }, { d: 'M48 10v.01', width: 11, colour: redLacquer }]

/** From who learns to walk to the old master. */
export const automata = {
  computer_novice: automaton({
    behind: [
      { d: 'M48 26V13', width: 3, colour: '#6E8F4A' },
      { d: 'M48 14Q34 16 31 3Q46 1 48 14z', colour: '#8DAE62' },
      { d: 'M48 14Q62 16 65 3Q50 1 48 14z', colour: '#8DAE62' },
    ],
    look: `${eyes(6.5)}<g fill="${visor}"><circle cx="38.5" cy="44.5" r="2.6"/><circle cx="60.5" cy="44.5" r="2.6"/></g>
      <path d="M40 63H56Q55 72 48 72Q41 72 40 63z" fill="${palette.woodDeep}"/>`,
  }),
  computer_img: automaton({ behind: antenna, look: eyes(5) + drawn('M38 65Q48 71 58 65', palette.woodDeep, 3.5) }),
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
