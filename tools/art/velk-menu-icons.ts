/*
 * Draws the pictures of a game's menu, chat bar, result screens and upgrade banner as SVG strings.
 * Tables pair the name of a picture with its label or icon, small functions draw the shapes that
 * recur, and the call of folder at the end joins both into entries with a name and a size.
 * Coordinates inside a drawing are those of its entry's width and height, so whoever changes a
 * size has to move the drawing, too. Keys of the tables become part of the pictures' names.
 */
import { buttonBlank, buttonLabel } from './button'
import { cutGlyph, glyph } from './glyph'
import { cutLettering, lettering } from './lettering'
import { palette } from './palette'
import { folder } from './picture'
import { piece } from './piece'
import { carved, plank, roundedPath } from './plank'
import { seal } from './seal'

const { woodInk, inkRed, stampWin, stampLoss, stampDraw } = palette

/** The menu of a game: a wooden tile with symbol and label; its upper right corner stays free for a count. */
function tile([icon, text]: readonly [string, string]): string {
  return `${plank(roundedPath({ x: 5, y: 4, width: 170, height: 164, radius: 26 }))}
    ${cutGlyph(icon, { x: 90, y: 66, size: 82, colour: woodInk })}
    ${cutLettering(text, { x: 90, y: 135, size: 38 })}`
}
/**
 * Takes most of the colour from a finished drawing and lets the ground shine through, so a
 * disabled tile follows each change of its enabled one.
 */
const drained = (drawing: string) => `<g style="filter:grayscale(.85)" opacity=".55">${drawing}</g>`

/**
 * Three of these keys are looked up again for the disabled tiles. The const assertion keeps each
 * value a pair, as tile() asks for, instead of a list of strings of any length.
 */
const tiles = {
  leave: ['door-exit', '离开'],
  huiqi: ['arrow-back-up', '悔棋'],
  lose: ['flag', '认输'],
  he: ['heart-handshake', '求和'],
  setting: ['settings', '设置'],
} as const

/** A small tool of the chat bar: filled while its drawer is open. */
function chatTool(icon: string, open: boolean): string {
  // The middle of this face is 5 + 98 / 2 = 54 across and 4 + 92 / 2 = 50 down, which is where the
  // icon is centred.
  const face = roundedPath({ x: 5, y: 4, width: 98, height: 92, radius: 22 })
  return plank(face) + (open ? glyph(icon, { x: 54, y: 50, size: 68, colour: woodInk, filled: true }) : cutGlyph(icon, { x: 54, y: 50, size: 68, colour: woodInk }))
}

const resultButtons = { new: '新局', fight: '约战', again: '再来一局', share: '分享', text_analyse: '复盘' }

/**
 * Shares its prefix in the picture names with the table of onward buttons, so a key that stood in
 * both would give two pictures of one name.
 */
const smallButtons = { share: '分享', fupan: '复盘', close: '关闭', paihang: '排行榜', again: '再练一次', other: '换一局' }

/** What leads on from a result. */
const onward = {
  next: '下一局',
  nextlevel: '下一关',
  following: '下一个',
  ai: '继续挑战',
  retry: '重试',
  another: '再来一局',
  continue: '继续',
}

/**
 * Each entry gives two pictures: a square seal with a prefix in its name, and a wide card named by
 * the bare key.
 */
const results = { sheng: ['胜', stampWin], fu: ['负', stampLoss], he: ['和', stampDraw] } as const

/** The seal of a small result card between two carved clouds. */
function wideStamp(letter: string, ink: string): string {
  // Only the left cloud is drawn. The mirrored copy puts x at 780 - x, so its start at 40 comes to
  // 740; 780 is the width of the card, and the seal stands at half of it.
  const cloud = 'M40 172H190q34 0 34-28a22 22 0 1 0-30 20M96 148h60q18 0 18-16a15 15 0 1 0-21 13M120 196h104'
  return `<g opacity=".6">${carved(cloud, 5)}<g transform="translate(780 0) scale(-1 1)">${carved(cloud, 5)}</g></g>
    ${seal(letter, { x: 390, y: 154, size: 236, ink })}`
}

const brokenHead = `<circle cx="72" cy="72" r="72" fill="#1E140C" fill-opacity=".62"/>${glyph('unlink', { x: 72, y: 72, size: 76, colour: '#fff' })}`
/**
 * The white disc is 4 wider in radius than the red one and shows as a rim around it.
 */
const kick = `<circle cx="30" cy="30" r="28" fill="#fff"/><circle cx="30" cy="30" r="24" fill="${palette.danger}"/>
  <path d="M22 22L38 38M38 22L22 38" stroke="#fff" stroke-width="6" stroke-linecap="round"/>`

const invite = plank(roundedPath({ x: 4, y: 3, width: 352, height: 95, radius: 22 }))
  + cutGlyph('user-plus', { x: 62, y: 50, size: 60, colour: woodInk }) + cutLettering('邀请好友', { x: 216, y: 50, size: 48 })

/** A ribbon of red lacquer; the page writes on the middle one. */
function ribbon(x: number, y: number, width: number, height: number): string {
  // The folds grow with the height, not the width. The tails hang 18% lower than the middle, so a
  // ribbon needs 1.18 times its height: with y 4 and height 86 it ends near 105.5, within a
  // picture of 108.
  const fold = height * 0.5
  // Draws the left tail and the dark underside of its fold; the argument is a transform. The
  // mirrored one sends x to x + width: with x 90 and width 720, 900 - 90 = 810.
  const tail = (mirror: string) => `<g transform="${mirror}">
    <path d="M${x} ${y + height * 0.18}h${fold}v${height}H${x}l${fold * 0.45} ${-height * 0.5}z" fill="#8C1A14" filter="url(#grain)"/>
    <path d="M${x + fold} ${y + height}h${fold * 0.7}L${x + fold} ${y + height * 1.18}z" fill="#5A0F0B"/></g>`
  return `${tail('')}${tail(`translate(${2 * x + width} 0) scale(-1 1)`)}
    <path d="M${x + fold} ${y}h${width - 2 * fold}v${height}h${2 * fold - width}z" fill="${inkRed}" filter="url(#grain)"/>
    <path d="M${x + fold} ${y + height * 0.09}h${width - 2 * fold}M${x + fold} ${y + height * 0.91}h${width - 2 * fold}" stroke="#F2CF8A" stroke-opacity=".8" stroke-width="${height * 0.03}"/>`
}

/** Beams that fade out before they reach the edge of the picture. */
function rays(x: number, y: number, width: number, height: number): string {
  // The beams stand 15 degrees apart and are 0.12 radians wide, nearly 7 degrees, so a little less
  // than half of the circle is lit.
  const count = 24
  const point = (angle: number) => `${Math.cos(angle).toFixed(3)} ${Math.sin(angle).toFixed(3)}`
  const beams = Array.from({ length: count }, (_, index) => {
    const middle = (index * 2 * Math.PI) / count
    return `M0 0L${point(middle - 0.06)}L${point(middle + 0.06)}z`
  })
  // Beams and gradient are both made for a circle of radius 1, and the transform stretches them
  // together into an ellipse. The gradient is clear from .97 on, before the beams end at 1, so no
  // hard tips are seen.
  return `<radialGradient id="rays" gradientUnits="userSpaceOnUse" cx="0" cy="0" r="1">
      <stop offset=".2" stop-color="#FFE9B8" stop-opacity=".95"/><stop offset=".7" stop-color="#FFE9B8" stop-opacity=".3"/><stop offset=".97" stop-color="#FFE9B8" stop-opacity="0"/>
    </radialGradient><path transform="translate(${x} ${y}) scale(${width} ${height})" d="${beams.join('')}" fill="url(#rays)"/>`
}

/**
 * Later parts lie on top: beams, ribbon, lettering, piece. The piece ends at 74 + 69 = 143, just
 * above the ribbon, which begins at 158.
 */
const upgradeTop = `${rays(450, 150, 400, 150)}
  <g style="filter:drop-shadow(3px 8px 6px rgba(46,28,16,.4))">${ribbon(90, 158, 720, 132)}</g>
  ${lettering('恭喜升级', { x: 450, y: 226, size: 94, fill: '#FFE9B8', bold: 2 })}
  ${piece(14, { x: 450, y: 74, radius: 69 })}`

/** A broad stroke of a dry brush across the page: quiet in the middle, running out into the hairs at its ends. */
function stroke(ink: string): string {
  // The blurred shape is the pressure p, the noise stretched into level streaks is the hairs h,
  // and 7p + 9h - 8 is the opacity. Where p is 1, h of .22 is enough for full ink; where p is .5,
  // nothing shows below h of .5, so the ends break up into streaks. The path without a fill widens
  // the bounding box, and with it the filter's region, to the whole picture; without it the blur
  // would be cut at the rectangle.
  return `<filter id="stroke" x="0" y="0" width="1" height="1" color-interpolation-filters="sRGB">
      <feGaussianBlur in="SourceAlpha" stdDeviation="70 7" result="pressure"/>
      <feTurbulence type="fractalNoise" baseFrequency=".0018 .09" numOctaves="3" seed="8"/>
      <feColorMatrix values="0 0 0 0 0  0 0 0 0 0  0 0 0 0 0  1 0 0 0 0" result="hairs"/>
      <feComposite in="pressure" in2="hairs" operator="arithmetic" k2="7" k3="9" k4="-8" result="touched"/>
      <feFlood flood-color="${ink}"/><feComposite in2="touched" operator="in"/>
    </filter>
    <g filter="url(#stroke)"><path d="M0 0H1125V264H0z" fill="none"/><rect x="95" y="30" width="935" height="204"/></g>`
}

export const velkMenuIcons = folder('velk-menu-icons', { ground: 'wood' }, [
  ...Object.entries(tiles).map(([name, label]) => ({ name: `button_${name}`, width: 180, height: 180, svg: tile(label) })),
  ...(['huiqi', 'lose', 'he'] as const).map((name) => ({ name: `button_disabled_${name}`, width: 180, height: 180, svg: drained(tile(tiles[name])) })),
  ...Object.entries({ img: 'mood-smile', text: 'message' }).flatMap(([name, icon]) => [
    { name: `button_${name}`, width: 108, height: 108, svg: chatTool(icon, true) },
    { name: `button_${name}_disabled`, width: 108, height: 108, svg: chatTool(icon, false) },
  ]),
  { name: 'button_send_message', width: 180, height: 108, svg: buttonBlank({ width: 180, height: 108 }) + buttonLabel('发送', { width: 180, height: 108 }, 48) },
  { name: 'invite_friend', width: 360, height: 108, ground: 'paper', svg: invite },
  ...Object.entries({ stop_all: '全员禁言', cancel_all: '取消禁言' }).map(([name, text]) => {
    const size = { width: 252, height: 84 }
    return { name: `button_${name}`, ...size, ground: 'paper' as const, svg: buttonBlank(size) + buttonLabel(text, size, 42) }
  }),
  { name: 'ic_mute', width: 72, height: 72, ground: 'paper', svg: glyph('message-off', { x: 36, y: 36, size: 72, colour: inkRed }) },
  { name: 'headimg_err', width: 144, height: 144, svg: brokenHead },
  { name: 'button_move', width: 60, height: 60, svg: kick },
  ...Object.entries(results).flatMap(([name, [letter, ink]]) => [
    { name: `account_${name}`, width: 288, height: 288, svg: seal(letter, { x: 144, y: 142, size: 232, ink }) },
    { name, width: 780, height: 312, ground: 'paper' as const, svg: wideStamp(letter, ink) },
  ]),
  ...Object.entries({ normal: false, main: true }).map(([name, main]) => ({
    name: `button_${name}_bg`, width: 240, height: 120, svg: buttonBlank({ width: 240, height: 120, main }),
  })),
  ...Object.entries(resultButtons).map(([name, text]) => {
    // Chooses the blank under the label and the style of the label together, so they can't
    // disagree. The blanks are the two entries made just before, of the same 240 by 120.
    const main = name === 'again'
    const size = { width: 240, height: 120 }
    return { name: `button_${name}`, ...size, under: `velk-menu-icons/button_${main ? 'main' : 'normal'}_bg.png`, svg: buttonLabel(text, { ...size, main }) }
  }),
  ...[smallButtons, onward].flatMap((buttons) => Object.entries(buttons).map(([name, text]) => {
    // Here blank and label are one picture, unlike the result buttons, which name their blank as a
    // file.
    const size = { width: 252, height: 108 }
    // Compares the tables themselves, not their contents: a copy of the onward table in the list
    // would lose the main style.
    const drawn = { ...size, main: buttons === onward }
    return { name: `button_small_${name}`, ...size, ground: 'paper' as const, svg: buttonBlank(drawn) + buttonLabel(text, drawn, 46) }
  })),
  { name: 'upgrade_top', width: 900, height: 330, ground: 'paper', svg: upgradeTop },
  { name: 'upgrade_lab', width: 480, height: 108, ground: 'paper', svg: ribbon(6, 4, 468, 86) },
  { name: 'red', width: 1125, height: 264, svg: stroke('#8E2A20') },
  { name: 'black', width: 1125, height: 264, svg: stroke('#2E241C') },
  { name: 'jiangbei', width: 72, height: 72, ground: 'card', svg: glyph('trophy', { x: 36, y: 36, size: 72, colour: palette.barIcon }) },
])
