import { lettering } from './lettering'
import { palette } from './palette'

/** The one cool colour on the board: it is found at once among wood, red and black. */
const jade = '#0B7A5B'
const glow = '#FFF9E6'

/** Lies under a piece, so only its rim is seen; centred on the body, which stands a little up and left of the point. */
export const light = `
  <circle cx="38" cy="36.5" r="35" fill="${glow}" opacity=".85" style="filter:blur(1px)"/>
  <circle cx="38" cy="36.5" r="34" fill="none" stroke="${jade}" stroke-width="4.4"/>`

/** The empty point that the last move left. */
export const box = `
  <rect x="2" y="2" width="26" height="26" rx="5" fill="${glow}" opacity=".55"/>
  <path d="M3 10.5V6a3 3 0 0 1 3-3h4.5M19.5 3H24a3 3 0 0 1 3 3v4.5M27 19.5V24a3 3 0 0 1-3 3h-4.5M10.5 27H6a3 3 0 0 1-3-3v-4.5" fill="none" stroke="${jade}" stroke-width="4" stroke-linecap="round"/>`

export const dot = `<circle cx="7" cy="7" r="6.6" fill="${glow}"/><circle cx="7" cy="7" r="4.9" fill="${jade}"/>`

export const tips = `
  <circle cx="44" cy="42.2" r="38" fill="none" stroke="#FFD66B" stroke-width="7" opacity=".8" style="filter:blur(2px)"/>
  <circle cx="44" cy="42.2" r="37.5" fill="none" stroke="${palette.gold}" stroke-width="3.5"/>`

/** What is called out over the board for a second. Sizes are those in the atlas; the single pictures are three times as large. */
export const calls = {
  gameChecked: { text: '将军', width: 130, ink: palette.inkRed },
  gameCheckmate: { text: '绝杀', width: 128, ink: palette.inkRed },
  gameEat: { text: '吃', width: 100, ink: palette.inkRed },
  gameError: { text: '无效', width: 153, ink: palette.stampLoss },
  gameLose: { text: '失败', width: 132, ink: palette.stampLoss },
  gameStalemate: { text: '困毙', width: 127, ink: palette.inkBlack },
  gameWin: { text: '胜利', width: 130, ink: palette.inkRed },
}

/** Written with a wet brush: full strokes with a rough edge, on a light rim that parts them from any board. */
export function call({ text, width, ink }: { text: string; width: number; ink: string }): string {
  const letters = [...text]
  const size = letters.length > 1 ? 62 : 84
  const write = (fill: string, bold: number) =>
    letters
      .map((letter, index) => {
        const side = index - (letters.length - 1) / 2
        return lettering(letter, { x: width / 2 + side * 58, y: 49 + side * 6, size, fill, bold })
      })
      .join('')
  return `
    <g opacity=".4" transform="translate(1.5 2.5)" style="filter:blur(1.6px)">${write(palette.woodPlate, 7)}</g>
    ${write('#FFF6E0', 7)}
    <g filter="url(#brush)">${write(ink, 1.6)}</g>`
}
