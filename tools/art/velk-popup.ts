/*
 * Draws the pictures of a popup: a title plate, two blank buttons, and labels that hold only their
 * text and name the normal blank as the picture under them.
 */
import { buttonBlank, buttonLabel } from './button'
import { folder } from './picture'
import { carved, plank } from './plank'

/**
 * Shared by blanks and labels, since a label is placed for a blank of just this size.
 */
const size = { width: 324, height: 120 }
const under = 'velk-popup/button_normal_bg.png'

const labels = {
  define: '确定',
  cancel: '取消',
  quit: '退出',
  know: '知道了',
  begin: '开始',
  create: '创建',
  ready: '已准备',
  edit: '编辑',
  agree: '同意',
  disagree: '不同意',
  favor: '收藏',
  favored: '已收藏',
}

const plate = 'M44 10H604q2 20 28 24V98q-26 4-28 24H44q-2-20-28-24V34q26-4 28-24z'
const groove = 'M56 22H592q5 16 28 21V89q-23 5-28 21H56q-5-16-28-21V43q23-5 28-21z'
/**
 * The left ornament only; its mirrored copy puts x at 648 - x, the width of the title picture.
 */
const scroll = 'M52 66a14 14 0 1 1 14 14a9 9 0 1 1 9-9M52 66q0 22 22 26h26M66 52q4-12 18-12h16'

/** Plain in the middle, because the page writes on it and may stretch it. */
const titleBorder = `
  ${plank(plate)}
  ${carved(groove, 2)}
  ${carved(scroll, 3)}
  <g transform="translate(648 0) scale(-1 1)">${carved(scroll, 3)}</g>`

export const velkPopup = folder('velk-popup', { ground: 'paper' }, [
  { name: 'title_border', width: 648, height: 144, svg: titleBorder },
  { name: 'button_normal_bg', ...size, svg: buttonBlank(size) },
  { name: 'button_main_bg', ...size, svg: buttonBlank({ ...size, main: true }) },
  ...Object.entries(labels).map(([name, text]) => ({ name: `button_${name}`, ...size, under, svg: buttonLabel(text, size) })),
])
