/*
 * Draws the tab signs into one strip, a column for each sign and a row for each state, and the
 * chosen chess sign once more by itself. The order of the keys in icons is the order of the
 * columns, and each entry holds the outline first and the filled form second. Both forms go
 * through onGrid, which gets the colour and the place in the strip.
 */
import { onGrid } from './glyph'
import { lettering } from './lettering'
import { palette } from './palette'
import { folder } from './picture'

const { muted, accent } = palette
/**
 * For details inside a filled sign: attributes on the shape itself win over the colour inherited
 * from the group around it, so they stay white on the accent.
 */
const white = 'fill="#fff" stroke="none"'
const whiteLine = 'fill="none" stroke="#fff"'

/** Outline at rest, filled when chosen; both on the 24-unit grid of the icons. */
const icons = {
  chess: [
    `<circle cx="12" cy="12" r="9.5"/>${lettering('帅', { x: 12, y: 12, size: 11.5, fill: muted, more: 'stroke="none"' })}`,
    `<circle cx="12" cy="12" r="10.4"/>${lettering('帅', { x: 12, y: 12, size: 12.5, fill: '#fff' })}`,
  ],
  practice: [
    '<path d="M3 8V5a2 2 0 0 1 2-2h3M16 3h3a2 2 0 0 1 2 2v3M21 16v3a2 2 0 0 1-2 2h-3M8 21H5a2 2 0 0 1-2-2v-3"/><circle cx="12" cy="12" r="4.5"/><path d="M12 5.5v3M12 15.5v3M5.5 12h3M15.5 12h3"/>',
    `<rect x="2" y="2" width="20" height="20" rx="3.5"/><g ${whiteLine} stroke-width="1.75" stroke-linecap="round"><circle cx="12" cy="12" r="4.5"/><path d="M12 5.5v3M12 15.5v3M5.5 12h3M15.5 12h3"/></g>`,
  ],
  learn: [
    '<path d="M12 6.5C9.5 4.600 6 4.200 3 5v13.5c3-.8 6.5-.4 9 1.5c2.5-1.900 6-2.300 9-1.5V5c-3-.8-6.5-.4-9 1.5zM12 6.5V20"/>',
    '<path d="M11.200 6.200C8.600 4.100 5 3.600 2.100 4.400v15c3.100-.9 6.5-.4 9.100 1.600zM12.800 6.200c2.600-2.100 6.200-2.600 9.100-1.800v15c-3.100-.9-6.5-.4-9.100 1.600z"/>',
  ],
  world: [
    '<path d="M12 2.800v1.700M12 4.5C10.5 7 7 9 2.800 9.5c.2 1.200.7 2 1.700 2.5h15c1-.5 1.5-1.300 1.700-2.5C17 9 13.5 7 12 4.5zM6 12v8.5M18 12v8.5M10 20.5v-4.5h4v4.5M3.5 20.5h17"/>',
    `<path d="M12 1.800c.6 0 1 .4 1 1v1.400c1.700 2.300 4.800 3.900 8.400 4.400c.5.1.8.5.7 1c-.3 1.700-1.200 2.900-2.700 3.300V19.5h1.100a1 1 0 0 1 0 2H3.5a1 1 0 0 1 0-2h1.100V12.900c-1.5-.4-2.400-1.600-2.700-3.300c-.1-.5.2-.9.700-1C6.200 8.100 9.300 6.5 11 4.200V2.800c0-.6.4-1 1-1z"/><path d="M9.5 21.5v-5.5h5v5.5z" ${white}/><path d="M5 12.900h14" ${whiteLine} stroke-width="1"/>`,
  ],
  mine: [
    '<circle cx="12" cy="7.5" r="4.5"/><path d="M3.5 20.5c.4-4.200 3.900-6.5 8.5-6.5s8.100 2.300 8.5 6.5z"/>',
    '<circle cx="12" cy="7.200" r="5.200"/><path d="M2.700 21.400c0-5 4.100-8 9.300-8s9.300 3 9.300 8z"/>',
  ],
}

/**
 * At the density of 3 that folder sets, a cell is 26 CSS pixels wide.
 */
const side = 78

/** All in one picture: ten would take the first page ten times as long. Those at rest above, each with its chosen form below it. */
const bar = Object.values(icons).flatMap(([outline = '', filled = ''], index) => {
  // The middle of the column: the third sign, index 2, stands at 2.5 × 78 = 195.
  const at = { x: (index + 0.5) * side, size: side }
  // The rows have their middles at 39 and 117, in a strip 156 px high.
  return [
    onGrid(outline, { ...at, y: 0.5 * side, colour: muted }),
    onGrid(filled, { ...at, y: 1.5 * side, colour: accent, filled: true }),
  ]
})

/**
 * The width follows the number of signs, now 5 × 78 = 390. A sign put in anywhere but at the end
 * moves the columns after it.
 */
export const tab = folder('tab', { ground: 'card' }, [
  { name: 'bar', width: Object.keys(icons).length * side, height: 2 * side, svg: bar.join('') },
  // The sign of the page in a browser.
  { name: 'chess-active', width: side, height: side, svg: onGrid(icons.chess[1] ?? '', { x: side / 2, y: side / 2, size: side, colour: accent, filled: true }) },
])
