/*
 * Builds the hands of the emoji from lists of parts, closed outlines for palms and sleeves and
 * open lines with a width for fingers, which `carving` turns into SVG text. A list can serve twice
 * with another transform: `thumbUp` gives both thumbs, `open` both clapping hands, `cheek` both
 * hands at a face. Loose strokes are added after the carving.
 */
import { carving, type CarvedPart } from './carving'
import { emojiLine } from './emoji-face'
import { palette } from './palette'

const sleeve = (d: string, colour: string = palette.inkRed): CarvedPart => ({ d, colour })

/**
 * The pairs for the folded fingers give the height first, then the x where the finger ends. For
 * the thumb that points down, y becomes 94 - y, so the tip moves from 15 to 79.
 */
const thumbUp: CarvedPart[] = [
  sleeve('M11 44h12v35h-12z'),
  { d: 'M27 46H50V78H33q-6 0-6-5z' },
  { d: 'M39 52Q48 40 48 15', width: 13 },
  ...[[48, 75], [57.5, 77], [67, 75], [76, 70]].map(([y, x]) => ({ d: `M52 ${y}H${x}`, width: 8.5 })),
]

const fist: CarvedPart[] = [
  sleeve('M30 72H66V82H30z'),
  { d: 'M20 30H76V58Q74 74 60 74H36Q22 74 20 60z' },
  ...[24.5, 40, 55.5, 71].map((x) => ({ d: `M${x} 22V46`, width: 13 })),
  { d: 'M27 60Q42 64 57 57', width: 13 },
]

const victory: CarvedPart[] = [
  sleeve('M36 76H64V84H36z'),
  { d: 'M42 50L30 13', width: 11.5 },
  { d: 'M54 50L66 13', width: 11.5 },
  { d: 'M34 48H72V62Q70 76 60 76H42Q32 74 32 62z' },
  { d: 'M57 47V60', width: 10 },
  { d: 'M69 50V60', width: 9 },
  { d: 'M35 62Q46 68 58 63', width: 10.5 },
]

const fine: CarvedPart[] = [
  sleeve('M42 77H68V85H42z'),
  { d: 'M50 50L49 12', width: 10.5 },
  { d: 'M62 52L65 16', width: 10.5 },
  { d: 'M72 58L80 27', width: 9.5 },
  { d: 'M44 48H76Q78 66 68 77H44Q32 66 34 56z' },
  { d: 'M46 60Q34 70 23 60Q12 46 22 36Q32 30 42 44', width: 9.5 },
]

/**
 * Drawn around (0, 0), not at its place in the picture, so that a rotation turns it about its own
 * middle before `translate` puts it there.
 */
const open: CarvedPart[] = [
  { d: 'M-14 4L-17-18', width: 9.5 },
  { d: 'M-4 2L-5-28', width: 9.5 },
  { d: 'M6 2L7-27', width: 9.5 },
  { d: 'M15 6L19-18', width: 8.5 },
  { d: 'M-19 2H20V18Q16 30 8 32H-8Q-17 28-19 16z' },
  { d: 'M17 22L30 6', width: 9.5 },
]

/**
 * The left of two joined hands. The right one in `hands` is the same outline with 96 - x for x, so
 * 46 becomes 50 and a gap of 4 stays between them; a change to one needs the same change to the
 * other.
 */
const half = 'M46 12Q40 10 38 20L33 46Q24 54 22 66L34 78L46 66z'

/** In the order of the characters: 👏 👊 🤝 👌 👍 👎 ✌ 🙏 */
export const hands = [
  carving(open, { transform: 'translate(36 44) rotate(-24)', colour: '#E3BE8A' })
    + carving(open, { transform: 'translate(54 50) rotate(8)' })
    + emojiLine('M72 12l5-6M82 22l8-3M58 8l1-5', 3.2, palette.inkRed),
  carving(fist),
  carving([
    sleeve('M4 36H18V64H4z'),
    sleeve('M92 36H78V64H92z', palette.inkBlack),
    { d: 'M22 38L44 32Q62 30 74 38V60L60 66H36L22 62z' },
    ...[34, 43, 52, 61].map((x) => ({ d: `M${x} 58l5 9`, width: 8 })),
    { d: 'M30 48Q42 32 58 42Q66 50 72 52', width: 11 },
  ], { transform: 'translate(1 3) scale(.94)' }),
  carving(fine),
  carving(thumbUp),
  carving(thumbUp, { transform: 'translate(0 94) scale(1 -1)' }),
  carving(victory),
  carving([
    { d: half },
    { d: 'M50 12Q56 10 58 20L63 46Q72 54 74 66L62 78L50 66z' },
    sleeve('M20 64L34 80L26 86L12 72z'),
    sleeve('M76 64L62 80L70 86L84 72z'),
  ]),
]

const cheek: CarvedPart[] = [
  { d: 'M9 70H27V86H11z' },
  ...[10, 18, 26].map((x) => ({ d: `M${x} ${x === 18 ? 58 : 61}V74`, width: 6.5 })),
]

/**
 * The second hand has 92 - x for x, which mirrors it about 46, the middle of the disc that `face`
 * draws.
 */
export const handsOnCheeks = carving(cheek) + carving(cheek, { transform: 'translate(92 0) scale(-1 1)' })

export const handAtChin = carving([
  { d: 'M16 72H34V88H20z' },
  { d: 'M22 74L17 58', width: 8 },
  { d: 'M26 73L52 66', width: 8 },
  { d: 'M28 81H38', width: 6.5 },
  { d: 'M26 88H34', width: 5.5 },
], { transform: 'translate(1 -6)' })
