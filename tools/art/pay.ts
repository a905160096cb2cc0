/*
 * Draws a coin and a coupon that stands in a red pocket. The coupon is layered by the order of its
 * string: back of the pocket, ticket with its lettering, front of the pocket, button. Each picture
 * is drawn in a document of its own, so the gradient id in the drawing meets no other.
 */
import { lettering } from './lettering'
import { palette } from './palette'
import { folder } from './picture'

/** An old coin with its square hole. */
const coin = `
  <path fill-rule="evenodd" transform="translate(0 3.5)" d="M36 3a31 31 0 1 1 0 62a31 31 0 1 1 0-62zM26 24V44H46V24z" fill="#A86A0C"/>
  <path fill-rule="evenodd" d="M36 3a31 31 0 1 1 0 62a31 31 0 1 1 0-62zM26 24V44H46V24z" fill="${palette.gold}"/>
  <circle cx="36" cy="34" r="25.5" fill="none" stroke="#FFE08A" stroke-width="3.5"/>
  <path d="M25 23H47V45H25z" fill="none" stroke="#FFE08A" stroke-width="3"/>
  <path d="M10 26A27.5 27.5 0 0 1 28 8" fill="none" stroke="#FFF6D2" stroke-width="4" stroke-linecap="round"/>`

/**
 * The same outline moved 12 px down and blurred; it has to be placed before the shape that casts
 * it.
 */
const shadow = (d: string, more = '') => `<path d="${d}" transform="translate(0 12)" fill="${palette.woodPlate}" opacity=".3" style="filter:blur(12px)" ${more}/>`
/**
 * Only the upper corners are round, since the pocket covers the lower edge. The pocket's rim is
 * lowest in the middle, at (420 + 2 × 560 + 420) / 4 = 490, so an end at 500 leaves 10 px hidden;
 * a shorter ticket would show a gap there.
 */
const ticket = 'M96 30H744A24 24 0 0 1 768 54V500H72V54A24 24 0 0 1 96 30z'
/**
 * The light rim in the coupon repeats this first curve, so the two change together.
 */
const pocket = 'M30 420Q420 560 810 420V764A36 36 0 0 1 774 800H66A36 36 0 0 1 30 764z'

/** The coupon of newcomers, half out of its red pocket. */
const welcomeCoupon = `
  <linearGradient id="pocket" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#CF4034"/><stop offset="1" stop-color="#A3241B"/></linearGradient>
  <path d="M66 200H774A36 36 0 0 1 810 236V600H30V236A36 36 0 0 1 66 200z" fill="#8C1D15"/>
  ${shadow(ticket)}<path d="${ticket}" fill="${palette.cream}"/>
  <path d="M100 58H740V500H100z" fill="none" stroke="#E3BE8A" stroke-width="3"/>
  ${lettering('新人礼券', { x: 420, y: 122, size: 64, fill: palette.woodDeep })}
  ${lettering('20', { x: 392, y: 264, size: 190, fill: palette.inkRed, bold: 6 })}${lettering('元', { x: 540, y: 310, size: 60, fill: palette.inkRed })}
  ${lettering('课程满 100 元可用', { x: 420, y: 400, size: 38, fill: palette.wood })}
  ${shadow(pocket)}<path d="${pocket}" fill="url(#pocket)"/>
  <path d="M30 420Q420 560 810 420" fill="none" stroke="#F3C77E" stroke-width="6"/>
  <rect x="190" y="610" width="460" height="116" rx="58" fill="#7F1811" opacity=".5" transform="translate(0 8)"/>
  <rect x="190" y="610" width="460" height="116" rx="58" fill="#FFD98E"/>
  ${lettering('立即领取', { x: 420, y: 668, size: 56, fill: '#8C1D15', bold: 1 })}`

export const pay = folder('pay', {}, [
  { name: 'coin', width: 72, height: 72, svg: coin },
  { name: 'welcome-coupon', width: 840, height: 840, svg: welcomeCoupon },
])
