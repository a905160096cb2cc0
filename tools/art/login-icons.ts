/*
 * Makes a square picture of 72 for each entry of `icons`: the key names the picture, the value the
 * glyph in it.
 */
import { glyph } from './glyph'
import { palette } from './palette'
import { folder } from './picture'

const icons = { qcode: 'scan', phone: 'device-mobile' }

export const loginIcons = folder('login-icons', {}, Object.entries(icons).map(([name, sign]) => ({
  name, width: 72, height: 72, svg: glyph(sign, { x: 36, y: 36, size: 72, colour: palette.lineIcon }),
})))
