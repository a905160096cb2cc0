import { glyph } from './glyph'
import { folder } from './picture'

/** They stand among the icons of the toolbar and look like them. */
const icons = { fenximoshi: 'timeline', lijichuzhao: 'bolt', force: 'arrow-ramp-right-2' }

export const analyse = folder('analyse', { ground: 'wood' }, Object.entries(icons).map(([name, sign]) => ({
  name, width: 72, height: 72, svg: glyph(sign, { x: 36, y: 36, size: 72, colour: '#fff' }),
})))
