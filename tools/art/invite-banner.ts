/*
 * Paints two wooden dolls at a board in a garden room, as one SVG picture. The order in `banner`
 * is the depth: room, dolls, table, board, arms. The table hides the lower bodies, so the arms are
 * a step of their own that comes after it. The right-hand doll uses the same drawing as the left,
 * flipped by `facing`, with other colours and hair. The gradient `face` and the filter `grain` are
 * used by id and must be defined in the same document.
 */
import { emojiLine, eyes, mouths } from './emoji-face'
import { palette } from './palette'
import type { Picture } from './picture'

/**
 * The default offset throws the shadow to the lower right. Inside a flipped group it would fall to
 * the lower left, which is why `friend` keeps it in a group that is flipped back.
 */
const shade = (d: string, dx = 10, dy = 14, blur = 8) =>
  `<path d="${d}" transform="translate(${dx} ${dy})" fill="${palette.woodPlate}" opacity=".28" style="filter:blur(${blur}px)"/>`

const shape = (d: string, fill: string, more = '') => `<path d="${d}" fill="${fill}" ${more}/>`

/** The moon window of a garden room, with hills and bamboo behind it. */
const room = `
  <linearGradient id="wall-light" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="#F8E9CE"/><stop offset="1" stop-color="#E5C799"/></linearGradient>
  <linearGradient id="sky" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#E4EEE9"/><stop offset="1" stop-color="#FBF3DF"/></linearGradient>
  <clipPath id="moon"><circle cx="562" cy="196" r="168"/></clipPath>
  <rect width="1125" height="630" fill="url(#wall-light)"/>
  <circle cx="570" cy="206" r="184" fill="${palette.woodPlate}" opacity=".2" style="filter:blur(9px)"/>
  <circle cx="562" cy="196" r="184" fill="${palette.accent}"/><circle cx="562" cy="196" r="182" fill="none" stroke="#D9A873" stroke-width="3"/>
  <g clip-path="url(#moon)">
    <rect x="380" y="20" width="364" height="364" fill="url(#sky)"/>
    <circle cx="640" cy="110" r="30" fill="#E9A05E" opacity=".75"/>
    ${shape('M380 250Q440 170 500 226Q560 150 630 220Q690 176 744 232V384H380z', '#BFD2C6')}
    ${shape('M380 300Q450 236 540 286Q640 230 744 296V384H380z', '#9DB9A8')}
    <g stroke="#5E8468" stroke-linecap="round" fill="none"><path d="M432 400V20M462 400V60" stroke-width="9"/><path d="M428 120h8M428 210h8M458 160h8M458 250h8" stroke="#47694F" stroke-width="4"/></g>
    <g fill="#5E8468">${[[436, 76, 20], [436, 92, 52], [466, 130, 12], [466, 146, 46], [428, 150, 160], [436, 190, 30]]
      .map(([x, y, turn]) => `<path transform="translate(${x} ${y}) rotate(${turn})" d="M0 0Q26-11 58 0Q26 11 0 0z"/>`).join('')}</g>
    <path fill-rule="evenodd" d="M394 196a168 168 0 1 1 336 0a168 168 0 1 1-336 0zM404 210a168 168 0 1 1 336 0a168 168 0 1 1-336 0z" fill="${palette.woodPlate}" opacity=".16"/>
  </g>`

/**
 * `hair` is an outline, not a colour: it is drawn in the coordinates of the head around (272,
 * 180), and `friend` fills it with a fixed brown.
 */
interface Friend {
  coat: string
  dark: string
  hair: string
}

/** A wooden doll, sitting at the left of the table and looking to the right; the lamp stays left of a mirrored one too. */
function friend({ coat, dark, hair }: Friend, mirrored = false): string {
  const body = 'M148 440Q140 300 226 268Q272 254 318 268Q404 300 396 440z'
  // This flip about x 272 undoes the one of `facing`: x becomes 544 - x, then 1125 - (544 - x) = x
  // + 581, a plain shift. Body, head and their shadows so keep the light on the left. Collar, hair
  // and face stay outside these groups and are flipped once, which makes the doll look left.
  const upright = mirrored ? 'transform="translate(544 0) scale(-1 1)"' : ''
  return `
    <g ${upright}>${shade(body)}${shape(body, coat)}
    ${shape('M318 268Q404 300 396 440H340Q350 330 290 262Q304 262 318 268z', dark, 'opacity=".5"')}</g>
    ${emojiLine('M244 264Q276 306 312 264M276 290V400', 6, '#F6DDB0')}
    <g ${upright}><circle cx="280" cy="190" r="76" fill="${palette.woodPlate}" opacity=".2" style="filter:blur(7px)"/>
    <circle cx="272" cy="180" r="76" fill="url(#face)"/></g>
    ${shape(hair, '#3B2415')}
    <g transform="translate(288 192) scale(1.3)">${eyes.smiling}${mouths.smile}<ellipse cx="-25" cy="7" rx="7" ry="4.5" fill="#D9705C" opacity=".4"/><ellipse cx="25" cy="7" rx="7" ry="4.5" fill="#D9705C" opacity=".4"/></g>`
}

/**
 * The shadow is moved straight down, so it also suits the flipped arm. The dark line lies 5 to 6
 * lower than the coat and is 2 wider, and what shows of it is the shaded underside.
 */
const arm = (coat: string, dark: string) => `
  <g opacity=".3" transform="translate(0 16)" style="filter:blur(6px)">${emojiLine('M226 347Q300 402 410 362', 46, palette.woodPlate)}</g>
  ${emojiLine('M226 352Q300 408 386 374', 48, dark)}${emojiLine('M226 347Q300 402 386 368', 46, coat)}
  <path d="M392 366L405 360" stroke="#F6DDB0" stroke-width="48"/>
  <path d="M398 340Q430 322 446 344Q456 360 440 372Q424 384 408 384z" fill="#F1D7A8"/>
  ${emojiLine('M426 352Q438 346 446 352', 4, '#B98449')}`

const red: Friend = { coat: '#B0372B', dark: '#8C261D', hair: 'M198 196Q186 100 272 98Q352 100 350 168Q322 168 306 136Q280 170 222 162Q214 178 212 202z' }
const blue: Friend = { coat: '#4B6670', dark: '#354B54', hair: 'M196 200Q180 98 262 98Q276 70 304 88Q316 104 296 108Q354 120 350 176Q300 166 268 128Q250 168 214 176Q210 190 210 206z' }
/**
 * Flips about x 562.5, the middle of the picture; 1125 is its width and has to follow if that
 * changes.
 */
const facing = (drawing: string) => `<g transform="translate(1125 0) scale(-1 1)">${drawing}</g>`

const piece = (x: number, y: number, ink: string) => `
  <ellipse cx="${x + 4}" cy="${y + 9}" rx="19" ry="9" fill="${palette.woodPlate}" opacity=".3"/>
  <path d="M${x - 18} ${y}v7a18 8.5 0 0 0 36 0v-7z" fill="#A56C38"/><ellipse cx="${x}" cy="${y}" rx="18" ry="8.5" fill="#F6E3BD"/>
  <ellipse cx="${x}" cy="${y}" rx="12" ry="5" fill="none" stroke="${ink}" stroke-width="2.5"/>`

/** The board on the table, seen from the front. */
function board(): string {
  const [far, near] = [{ y: 366, left: 452, right: 673 }, { y: 432, left: 412, right: 713 }]
  const between = (a: number, b: number, part: number) => a + (b - a) * part
  // Nine lines from the far edge to the near one. The middle one, i = 4, stands upright, since 452
  // to 673 and 412 to 713 both have their middle at 562.5.
  const files = Array.from({ length: 9 }, (_, i) => `M${between(far.left, far.right, i / 8)} ${far.y}L${between(near.left, near.right, i / 8)} ${near.y}`)
  // The ends move outward as the rows come nearer, so they stay on the outermost lines: i = 2
  // gives y 392.4, from 436 to 689.
  const rows = Array.from({ length: 6 }, (_, i) => `M${between(far.left, near.left, i / 5)} ${between(far.y, near.y, i / 5)}H${between(far.right, near.right, i / 5)}`)
  // The front edge begins at 444 and the top, painted after it, ends at 446; the overlap of 2
  // keeps a gap from showing.
  return `
    ${shade('M436 356H689L737 446H388z', 8, 18, 6)}
    ${shape('M388 444H737V456H388z', palette.wall)}${shape('M436 356H689L737 446H388z', palette.board)}
    <path d="${files.join('')}${rows.join('')}" stroke="${palette.boardLine}" stroke-width="2" opacity=".7"/>
    ${piece(486, 374, palette.inkRed)}${piece(560, 374, palette.inkBlack)}${piece(640, 376, palette.inkBlack)}
    ${piece(524, 396, palette.inkRed)}${piece(608, 398, palette.inkBlack)}${piece(470, 420, palette.inkRed)}${piece(562, 422, palette.inkRed)}${piece(662, 420, palette.inkBlack)}`
}

/**
 * The shadow is painted before the table, which covers it from 346 down and leaves a soft strip on
 * the wall and the dolls. It runs 20 past both sides, so that the blur hardly thins it at the
 * picture's edges.
 */
const table = `
  <linearGradient id="top" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#C98F55"/><stop offset="1" stop-color="#B57A42"/></linearGradient>
  <rect x="-20" y="338" width="1165" height="20" fill="${palette.woodPlate}" opacity=".25" style="filter:blur(8px)"/>
  <rect y="346" width="1125" height="284" fill="url(#top)" filter="url(#grain)"/>
  <rect y="346" width="1125" height="3" fill="#E9BF8B" opacity=".8"/>`

const banner = `${room}${friend(red)}${facing(friend(blue, true))}${table}${board()}${arm(red.coat, red.dark)}${facing(arm(blue.coat, blue.dark))}`

export const inviteBanner: Picture[] = [{ path: 'invite-banner.jpg', width: 1125, height: 630, density: 3, ground: 'page', svg: banner }]
