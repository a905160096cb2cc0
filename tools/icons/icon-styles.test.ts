import { expect, it } from 'vitest'
import { iconClasses, iconStyles } from './icon-styles'

it('finds the icons of a source and refuses what would show none', () => {
  const source = `{ class: "place icon-star-f", icon: 'icon-search', iconUrl } <i class='icon-x'> --icon-size, '/velk-icons/a.png'`
  expect(iconClasses(source)).toEqual(['icon-search', 'icon-star-f', 'icon-x'])
  expect(iconStyles(['icon-star-f'])).toMatch(/^:where\(\.icon-star-f\) [^]*\n\.icon-star-f { --icon: url\("data:image\/png;base64,iVBOR/)
  expect(() => iconClasses('icon-strar')).toThrow('icon-strar')
  expect(() => iconClasses('`icon-${name}`')).toThrow('icon-star, not')
})
