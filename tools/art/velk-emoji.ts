/*
 * Puts faces together from eyes, brows, mouths and extras, and joins them with the ready lists of
 * hands, things and cats. The file name of each comes from its family and its place in the list.
 */
import { cats } from './emoji-cats'
import { brows, extras, eyes, face, mouths } from './emoji-face'
import { handAtChin, hands, handsOnCheeks } from './emoji-hands'
import { things } from './emoji-things'
import { folder } from './picture'

/**
 * The place is the name, so a new face belongs at the end: put in earlier, it would rename those
 * after it. Hands are added behind the face's string and so are painted over it.
 */
const faces = [
  face([eyes.smiling, mouths.grin]),
  face([eyes.rolling, mouths.flat]),
  face([eyes.hearts, mouths.laugh]),
  face([brows.raised, eyes.plain, mouths.hushed]),
  face([eyes.sunglasses, mouths.smile]),
  face([eyes.shut, extras.streams, mouths.wail]),
  face([eyes.plain, mouths.smile], { turn: 180 }),
  face([eyes.squeezed, mouths.wavy]),
  face([eyes.wink, mouths.kiss, extras.kissHeart]),
  face([eyes.squeezed, mouths.laugh, extras.joy], { turn: -24 }),
  face([brows.one, eyes.plain, mouths.crooked]) + handAtChin,
  face([extras.heat, brows.angry, eyes.plain, extras.censored]),
  face([extras.blush, eyes.smiling, mouths.kiss]),
  face([eyes.smiling, mouths.smile, extras.partyHat, extras.partyHorn, extras.confetti], { apart: true }),
  face([eyes.shut, mouths.hushed, extras.sleep], { apart: true }),
  face([eyes.squeezed, mouths.tongue]),
  face([brows.angry, eyes.shut, extras.steam]),
  face([eyes.smiling, mouths.laugh, extras.joy]),
  face([extras.pale, eyes.wide, mouths.scream]) + handsOnCheeks,
  face([brows.sad, eyes.plain, mouths.frown, extras.tear]),
  face([brows.one, eyes.plain, mouths.flat]),
]

const families = { face: faces, hand: hands, others: things, kitten: cats }

/**
 * Counts from 1 with two digits: the first face is face-01, the last of the 21 is face-21.
 */
export const velkEmoji = folder('velk-emoji', { ground: 'card' }, Object.entries(families).flatMap(([family, drawings]) =>
  drawings.map((svg, index) => ({ name: `${family}-${`${index + 1}`.padStart(2, '0')}`, width: 96, height: 96, svg })),
))
