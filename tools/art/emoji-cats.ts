/*
 * Puts together nine cats and a monkey as SVG text from the shared eyes, brows, mouths and extras.
 * `cat` takes the parts that make a mood and adds what the cats have in common. The monkey is
 * built by hand from the same disc and parts, with two paws laid over its edge.
 */
import { carving } from './carving'
import { brows, emojiInk, emojiLine, extras, eyes, head, mouths, pair } from './emoji-face'
import { palette } from './palette'

const ears = (shift: number, colour: string) =>
  `<path d="M12 44L13 9Q14 5 18 7L42 18zM80 44L79 9Q78 5 74 7L50 18z" transform="translate(0 ${shift})" fill="${colour}" stroke="${colour}" stroke-width="3" stroke-linejoin="round"/>`
const innerEars = '<path d="M18 30L19 15L33 22zM74 30L73 15L59 22z" fill="#D9977A" stroke="#D9977A" stroke-width="2" stroke-linejoin="round"/>'
const fur = emojiLine('M0-34V-24M-9-32V-26M9-32V-26', 3.6, '#B98449')
const whiskers = pair(emojiLine('M-27 6L-38 3M-27 12L-38 13', 2.4))
const nose = `<path d="M-4.5 0H4.5L0 5z" fill="${emojiInk}" stroke="${emojiInk}" stroke-width="2" stroke-linejoin="round"/>`

/** A cat: a piece with ears, and the parts of the faces a little lower and smaller. */
function cat(parts: string[]): string {
  // The ears come first so that the disc covers their roots, and their lower copy in the wall
  // colour gives them thickness. Scaled by .9, parts made for a radius of 39 need 35.1 and fit the
  // disc of 36. The nose comes last, over the mouth.
  return `${ears(4, palette.wall)}${ears(0, '#F0D6A8')}${innerEars}${head(47, 36)}
    <g transform="translate(46 49) scale(.9)">${fur}${whiskers}${parts.join('')}${nose}</g>`
}

const paw = [
  { d: 'M4 40H20V56H8z' },
  ...[38, 46, 54].map((y) => ({ d: `M10 ${y}H23`, width: 6.5 })),
]
const fell = { colour: '#8F5A2E', edge: '#5A3417' }

/**
 * The brown circle has the disc's own centre and radius and is partly transparent, so the wood
 * shows through. The two dots above the mouth are lines .01 long, whose round ends make them 3
 * wide.
 */
const monkey = `
  ${head(43, 37)}<circle cx="46" cy="43" r="37" fill="#7A4A24" opacity=".82"/>
  <path d="M46 25Q62 13 69 30Q74 40 68 48Q72 72 46 72T24 48Q18 40 23 30Q30 13 46 25z" fill="#F3DDB4"/>
  <g transform="translate(46 43) scale(.86)">${eyes.plain}${emojiLine('M-3 3v.01M3 3v.01', 3)}${mouths.laugh}</g>
  ${carving(paw, fell)}${carving(paw, { ...fell, transform: 'translate(92 0) scale(-1 1)' })}`

/** In the order of the characters: 😿 😻 😽 😾 😸 😺 😹 🙀 😼 🙉 */
export const cats = [
  cat([brows.sad, eyes.plain, mouths.frown, extras.tear]),
  cat([eyes.hearts, mouths.laugh]),
  cat([extras.blush, eyes.smiling, mouths.kiss]),
  cat([brows.angry, eyes.plain, mouths.frown]),
  cat([eyes.smiling, mouths.grin]),
  cat([eyes.plain, mouths.laugh]),
  cat([eyes.smiling, mouths.laugh, extras.joy]),
  cat([eyes.wide, mouths.scream]),
  cat([brows.angry, eyes.plain, mouths.crooked]),
  monkey,
]
