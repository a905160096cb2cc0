/*
 * Draws the signs that lie over a video: small ones from the icon set with a dark edge, and a
 * large play button on a half-clear disc.
 */
import { glyph } from './glyph'
import { folder } from './picture'

/**
 * The key becomes the file name, the value is the sign's name in the icon set.
 */
const icons = { touping: 'cast', share: 'share-3', more: 'dots', download: 'download', shot: 'camera' }

/** White, with a faint dark edge that keeps it readable on a bright video. */
function onVideo(sign: string): string {
  const at = { x: 36, y: 36, size: 72 }
  // The opacity is on the group, so strokes that cross do not add up to darker spots.
  return `<g opacity=".35">${glyph(sign, { ...at, colour: '#000', stroke: 3 })}</g>${glyph(sign, { ...at, colour: '#fff' })}`
}

const bigPlay = `
  <circle cx="96" cy="96" r="88" fill="#000" fill-opacity=".42"/><circle cx="96" cy="96" r="86" fill="none" stroke="#fff" stroke-width="6"/>
  <path d="M78 60V132L136 96z" fill="#fff" stroke="#fff" stroke-width="10" stroke-linejoin="round"/>`

export const player = folder('player', { ground: 'video' }, [
  ...Object.entries(icons).map(([name, sign]) => ({ name, width: 72, height: 72, svg: onVideo(sign) })),
  { name: 'ic-play-big', width: 192, height: 192, svg: bigPlay },
])
