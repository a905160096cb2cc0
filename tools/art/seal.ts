import { lettering } from './lettering'

/** A seal pressed on the page, a little askew; its light rim parts it from wood. */
export function seal(letter: string, { x, y, size, ink }: { x: number; y: number; size: number; ink: string }): string {
  const square = (side: number, attributes: string) =>
    `<rect x="${x - side / 2}" y="${y - side / 2}" width="${side}" height="${side}" rx="${side * 0.13}" ${attributes}/>`
  return `<g transform="rotate(-7 ${x} ${y})">
    ${square(size, `fill="#2E1C10" opacity=".3" transform="translate(${size * 0.015} ${size * 0.035})" style="filter:blur(${size * 0.02}px)"`)}
    ${square(size, 'fill="#FFF3DC"')}
    <g filter="url(#stamped)">
      ${square(size * 0.94, `fill="${ink}"`)}
      ${square(size * 0.82, `fill="none" stroke="#FFF3DC" stroke-width="${size * 0.018}"`)}
      ${lettering(letter, { x, y, size: size * 0.7, fill: '#FFF3DC', bold: size * 0.012 })}
    </g></g>`
}

/** Ink that the stone did not give evenly. */
export const sealDefs = `
  <filter id="stamped" x="-.1" y="-.1" width="1.2" height="1.2" color-interpolation-filters="sRGB">
    <feTurbulence type="fractalNoise" baseFrequency=".09" numOctaves="2" seed="3"/>
    <feDisplacementMap in="SourceGraphic" scale="3" xChannelSelector="R" yChannelSelector="G" result="rough"/>
    <feTurbulence type="fractalNoise" baseFrequency=".35" numOctaves="1" seed="6"/>
    <feColorMatrix values="0 0 0 0 1  0 0 0 0 .95  0 0 0 0 .86  5 0 0 0 -3.3"/>
    <feComposite in2="rough" operator="in" result="specks"/>
    <feMerge><feMergeNode in="rough"/><feMergeNode in="specks"/></feMerge>
  </filter>`
