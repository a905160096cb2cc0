/*
 * Checks what `tameFontSizes` makes of font sizes in inline styles.
 */
import { expect, it } from 'vitest'
import { tameFontSizes } from './agreement-text'

it('makes the font sizes of a text fit for a phone', () => {
  const sized = (...sizes: string[]) => sizes.map((size) => `<p style="${size}">`).join('')
  // 30px and 24px both end at 1.125rem, whereas 12.5px is merely converted: 12.5 / 16 = 0.78125.
  expect(tameFontSizes(sized('font-size:30px', 'Font-Size: 24px', 'font-size: 16px', 'font-size: 14px', 'font-size: 12.5px', 'font-size:medium'))).toBe(
    sized('font-size: 1.125rem', 'font-size: 1.125rem', 'font-size: 0.875rem', 'font-size: 0.875rem', 'font-size: 0.78125rem', 'font-size: 0.875rem'),
  )
})
