import { boardDrawing, boardHeight, boardParts, boardWidth, cornerOf, type DrawnPiece } from './board-drawing'
import type { Scene } from './scene'

/** As the stage of the player is shaped. */
export const frameSize = { width: 640, height: 360 }

/** Above the words a player has room for the way back and below them for its buttons; all keep as far from the edges as a page's cards. */
const style = `
  body { margin: 0; width: 640px; height: 360px; overflow: hidden; display: flex; background: #fff6e6; color: #4a3420; font-family: 'Noto Sans CJK SC', sans-serif }
  #board { flex: none; display: block; width: 320px; height: 360px }
  #side { flex: 1; padding: 92px 20px 0 }
  h2 { display: flex; align-items: center; gap: 8px; margin: 0 0 6px; font: 700 32px/42px 'Noto Serif CJK SC', serif; white-space: nowrap }
  h2.red { color: #a61f18 }
  h2 span { padding: 2px 8px; border-radius: 6px; font: 500 16px/22px 'Noto Sans CJK SC', sans-serif; background: #a86f41; color: #fff }
  p { margin: 0; font-size: 25px; line-height: 1.3; text-wrap: pretty }
`

export const filmPage = `<!doctype html><html lang="zh-CN"><style>${style}</style>
  <svg width="0" height="0" style="position:absolute">${boardParts()}</svg>
  <div id="side"></div><svg id="board" viewBox="0 8 ${boardWidth} ${boardHeight - 20}"></svg>`

export interface Frame {
  board: string
  side: string
}

/** A scene some time after its beginning. */
export function frameAt(scene: Scene, slid: number): Frame {
  const { name, by, words, tag, ends } = scene
  const call = ends && slid === 1 ? '<span>胜</span>' : ''
  const label = tag && `<span>${tag}</span>`
  return {
    board: boardDrawing(piecesAt(scene, slid), markOf(scene)),
    side: `${name || label ? `<h2 class="${by}">${name}${call}${label}</h2>` : ''}<p>${words}</p>`,
  }
}

/** The moving piece comes last: it passes over the others. */
function piecesAt({ board, move }: Scene, slid: number): DrawnPiece[] {
  const pieces = board.flatMap((row, y) => row.flatMap((letter, x) => (letter ? [{ letter, x, y }] : [])))
  if (!move || slid === 1) return pieces
  const { from, to } = move
  const isMoving = ({ x, y }: DrawnPiece) => x === to.x && y === to.y
  const along = (a: number, b: number) => a + (b - a) * slid
  const moving = pieces.filter(isMoving).map(({ letter }) => ({ letter, x: along(from.x, to.x), y: along(from.y, to.y) }))
  return [...pieces.filter((piece) => !isMoving(piece)), ...moving]
}

/** Where the last move began, and a ring round where it ended. */
function markOf({ move }: Scene): string {
  if (!move) return ''
  const [from, to] = [cornerOf(move.from.x, move.from.y), cornerOf(move.to.x, move.to.y)]
  return `<circle cx="${from.x + 39}" cy="${from.y + 39}" r="13" fill="#a61f18" fill-opacity=".55"/>
    <circle cx="${to.x + 39}" cy="${to.y + 39}" r="47" fill="#fff3b0" fill-opacity=".9"/>`
}
