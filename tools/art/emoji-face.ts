/*
 * Holds the kit for the faces: small pieces of SVG text for eyes, brows, mouths and extras, and
 * the disc they lie on. The parts share one set of coordinates, so they combine without being
 * moved. Symmetrical parts are drawn once and mirrored by `pair`; where left and right differ,
 * both are written out. `face` joins the chosen parts in the given order, later ones over earlier,
 * and moves them to the middle of the disc.
 */
import { disc } from './disc'
import { palette } from './palette'

/** Faces are put together from parts; (0, 0) is the middle of the face and 39 its radius. */
export const emojiInk = '#3B2415'
const tearBlue = '#4F9CC4'
const mouthRed = '#7C2A1E'
const tongueRed = '#D9705C'

export const emojiLine = (d: string, width = 4.4, colour = emojiInk) =>
  `<path d="${d}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`

/** What stands on the left, and its mirror image on the right. */
export const pair = (left: string) => `${left}<g transform="scale(-1 1)">${left}</g>`

/**
 * The outline is about 20 units wide at scale 1, so `size` is the width of the heart: 19 gives a
 * scale of .95.
 */
function heart(x: number, y: number, size: number, colour: string = palette.inkRed): string {
  return `<path transform="translate(${x} ${y}) scale(${size / 20})" d="M0 9C-6 4-10 0-10-4.5A5.3 5.3 0 0 1 0-6.5A5.3 5.3 0 0 1 10-4.5C10 0 6 4 0 9z" fill="${colour}"/>`
}

const tear = (x: number, y: number, size = 1) =>
  `<path transform="translate(${x} ${y}) scale(${size})" d="M0-9C4-3 6 0 6 3.5A6 6 0 0 1-6 3.5C-6 0-4-3 0-9z" fill="${tearBlue}" stroke="#EAF6FB" stroke-width="1.2"/>`

const openEye = (pupil: string) => `<circle cx="-14" cy="-8" r="8.5" fill="#FFFDF6" stroke="${emojiInk}" stroke-width="2.4"/>${pupil}`
const dot = (x: number, y: number, r: number) => `<circle cx="${x}" cy="${y}" r="${r}" fill="${emojiInk}"/>`

/**
 * `rolling` is not a `pair`, because its pupils sit 2 right of the middle and a mirrored one would
 * look the other way. Moving the left eye by 28 takes its middle from -14 to 14 and keeps the
 * gaze. In `wide` the pupil is in the middle, so mirroring changes nothing.
 */
export const eyes = {
  plain: pair(`<ellipse cx="-14" cy="-7" rx="4.6" ry="6" fill="${emojiInk}"/>`),
  smiling: pair(emojiLine('M-22-4q7-10 14 0')),
  shut: pair(emojiLine('M-22-8q7 7 14 0')),
  squeezed: pair(emojiLine('M-22-13l11 6l-11 6')),
  hearts: pair(heart(-14.5, -8, 20)),
  rolling: openEye(dot(-12, -12, 4.2)) + `<g transform="translate(28 0)">${openEye(dot(-12, -12, 4.2))}</g>`,
  wide: pair(openEye(dot(-14, -8, 3.2))),
  wink: `<ellipse cx="-14" cy="-7" rx="4.6" ry="6" fill="${emojiInk}"/>${emojiLine('M8-5q7-8 14 0')}`,
  sunglasses: `<path d="M-32-15H32l-2 6q-2 12-13 12T4-8Q0-11-4-8Q-6 3-17 3T-30-9z" fill="${emojiInk}"/>${pair(emojiLine('M-24-9l5-3', 2.4, '#B99C7C'))}`,
}

export const brows = {
  raised: pair(emojiLine('M-22-21q7-6 13-2', 3.6)),
  angry: pair(emojiLine('M-24-20l15 6', 4.4)),
  sad: pair(emojiLine('M-23-16q8-1 11-7', 3.6)),
  one: emojiLine('M-23-15h14', 3.8) + emojiLine('M7-21q8-9 16-3', 3.8),
}

/**
 * `T` mirrors the control point of the first curve about the lowest point, which makes both halves
 * alike. `laughing(6, 21, 22)` runs from -21 to 21 at height 6 and reaches down to 28 at x 0.
 */
const laughing = (top: number, half: number, depth: number) => `M${-half} ${top}H${half}Q${half - 1} ${top + depth} 0 ${top + depth}T${-half} ${top}z`

/**
 * What lies in an open mouth has its own numbers and does not follow the arguments of `laughing`.
 * In `laugh` the tongue ends at 27, just inside the edge at 28; in `tongue` the mouth ends at 20
 * and the tongue hangs out to 33.
 */
export const mouths = {
  smile: emojiLine('M-15 10q15 15 30 0'),
  grin: `<path d="${laughing(5, 22, 21)}" fill="#FFFDF6" stroke="${emojiInk}" stroke-width="3.4" stroke-linejoin="round"/>${emojiLine('M-19 14H19M-7 6V24M7 6V24', 1.6)}`,
  laugh: `<path d="${laughing(6, 21, 22)}" fill="${mouthRed}" stroke="${emojiInk}" stroke-width="3" stroke-linejoin="round"/>
    <path d="M-17 8H17V11q-17 4-34 0z" fill="#FFFDF6"/><path d="M-11 23q11-9 22 0q-5 4-11 4t-11-4z" fill="${tongueRed}"/>`,
  flat: emojiLine('M-10 15H10'),
  crooked: emojiLine('M-10 17q9 1 21-5'),
  frown: emojiLine('M-13 19q13-12 26 0'),
  wavy: emojiLine('M-15 17q5-7 10 0t10 0t10 0'),
  hushed: `<ellipse cx="0" cy="16" rx="6.5" ry="8" fill="${mouthRed}" stroke="${emojiInk}" stroke-width="2.6"/>`,
  scream: `<ellipse cx="0" cy="17" rx="8.5" ry="13" fill="${mouthRed}" stroke="${emojiInk}" stroke-width="2.6"/>`,
  wail: `<path d="M-15 25q0-17 15-17t15 17q-15-5-30 0z" fill="${mouthRed}" stroke="${emojiInk}" stroke-width="3" stroke-linejoin="round"/>`,
  kiss: emojiLine('M-3 8q9 1 4 6q9 1 0 8', 4),
  tongue: `<path d="${laughing(6, 19, 14)}" fill="${mouthRed}" stroke="${emojiInk}" stroke-width="3" stroke-linejoin="round"/>
    <path d="M-9 12H9V24a9 9 0 0 1-18 0z" fill="${tongueRed}" stroke="${emojiInk}" stroke-width="2.4"/>${emojiLine('M0 15V23', 2, '#A94A39')}`,
}

const blush = pair('<ellipse cx="-25" cy="5" rx="6" ry="4" fill="#D9705C" opacity=".45"/>')
const joy = `<g transform="rotate(28 -31 0)">${tear(-31, 1, 1.25)}</g><g transform="rotate(-28 31 0)">${tear(31, 1, 1.25)}</g>`

/**
 * `heat` and `pale` are tints, so they belong before the eyes and mouth in a list of parts, or
 * they colour those too. `sleep`, `partyHat` and `confetti` reach beyond the radius of 39.
 */
export const extras = {
  blush,
  joy,
  tear: tear(-17, 10, 1.2),
  streams: pair(`<path d="M-19-3h10V27q0 6-5 7q-8-3-9-11q4-2 4-8z" fill="${tearBlue}" stroke="#EAF6FB" stroke-width="1.2"/>`),
  kissHeart: heart(27, 17, 19),
  sleep: emojiLine('M18-38h14l-14 15h14', 5, '#3F6E86') + emojiLine('M40-51h10l-10 11h10', 4.2, '#3F6E86'),
  steam: pair('<path d="M-9 12q-5-4-9 0q-7-3-9 3q-9 0-8 7t9 6q5 4 10 0q7 0 6-6q4-5 1-10z" fill="#FFFDF6" stroke="#8FA3AB" stroke-width="2"/>'),
  censored: `<rect x="-25" y="6" width="50" height="17" rx="3" fill="${emojiInk}"/>${emojiLine('M-18 11l7 7M-11 11l-7 7M-3 10v9M-7 13h8M-7 17h8M9 10v5M9 19v.01M16 11l4 3l-4 4', 2.2, '#FFFDF6')}`,
  pale: '<path d="M-36-14A39 39 0 0 1 36-14Q0-2-36-14z" fill="#7FA9BC" opacity=".55"/>',
  heat: '<circle r="39" fill="#B5301F" opacity=".42"/>',
  partyHat: `<g transform="translate(-15 -31) rotate(-22)"><path d="M-16 4Q0 10 16 4L1-27z" fill="${palette.inkRed}" stroke="${palette.cream}" stroke-width="1.5" stroke-linejoin="round"/>
    ${emojiLine('M-10-4Q0 0 11-6M-5-14Q0-12 6-15', 3.4, palette.gold)}<circle cy="-26.5" r="4.6" fill="${palette.gold}"/></g>`,
  partyHorn: emojiLine('M2 14L36 4Q48 1 47-6t-8-4', 9, palette.stampDraw) + emojiLine('M10 12l-1-4M20 9l-1-4M30 6l-1-4M42 2l-3-4', 2.6, palette.cream),
  confetti: emojiLine('M14-46l3 4M30-40l5-2M44-28l1 5', 4.4, palette.gold) + emojiLine('M22-52v.01M40-46l3 3M50-40v.01', 4.8, palette.inkRed),
}

/** The piece that a head is made of, with a shadow that fits into the picture. */
export function head(y: number, radius: number): string {
  // The disc's own shadow is switched off because it falls lower: with y 42 and radius 39 it would
  // reach 101.6 before the blur, this one 90.8.
  return `<circle cx="50" cy="${y + radius * 0.28}" r="${radius * 0.97}" fill="${palette.woodPlate}" opacity=".3" style="filter:blur(2px)"/>
    ${disc({ x: 46, y, radius, shadow: false })}`
}

/** A face: the wooden disc of a piece with the parts on it; `apart` makes it smaller, for things above it. */
export function face(parts: string[], { turn = 0, apart = false } = {}): string {
  // The turn applies to the parts alone; the disc stays as it is, so its light still comes from
  // the upper left.
  const drawn = `${head(42, 39)}<g transform="translate(46 42) rotate(${turn})">${parts.join('')}</g>`
  // `sleep` reaches 51 above the middle of the face, which is y -9. With `apart` that becomes 16 -
  // .83 × 9, about 8.5.
  return apart ? `<g transform="translate(3 16) scale(.83)">${drawn}</g>` : drawn
}
