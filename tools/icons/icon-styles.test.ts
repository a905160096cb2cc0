/*
 * Pins down how class names are found in sources and how built styles are merged. Short made-up
 * addresses stand in for pictures, because the merging goes by the names and draws the pictures
 * anew.
 */
import { expect, it } from 'vitest'
import { iconClasses, iconStyles, joinIcons, sortOutIcons } from './icon-styles'

it('finds the icons of a source and refuses what would show none', () => {
  // Three icons, and three near misses: `iconUrl` and `velk-icons` lack the hyphen after `icon`,
  // `--icon-size` has one before it.
  const source = `{ class: "place icon-star-f", icon: 'icon-search', iconUrl } <i class='icon-x'> --icon-size, '/velk-icons/a.png'`
  expect(iconClasses(source)).toEqual(['icon-search', 'icon-star-f', 'icon-x'])
  // `iVBOR` is how every PNG begins in base64.
  expect(iconStyles(['icon-star-f'])).toMatch(/^:where\(\.icon-star-f\) [^]*\n\.icon-star-f { --icon: url\("data:image\/png;base64,iVBOR/)
  expect(() => iconClasses('icon-strar')).toThrow('icon-strar')
  expect(() => iconClasses('`icon-${name}`')).toThrow('icon-star, not')
})

it('puts the icons of built styles into one picture, each in its place', () => {
  // The star comes twice but gets one place. Three icons lie at 0, 100 / 2 = 50 and 100 percent.
  const joined = joinIcons('a{b:c}.icon-star{--icon:url(data:1)}.icon-x{--icon:url(data:2)}.icon-star{--icon:url(data:1)}.icon-check{--icon:url(data:3)}')
  expect(joined.replace(/data:[^)]*/g, '…')).toBe('a{b:c}.icon-star,.icon-x,.icon-check{-webkit-mask-image:url(…);-webkit-mask-size:auto 100%;-webkit-mask-repeat:no-repeat}'
    + '.icon-star{-webkit-mask-position:0% 0}.icon-x{-webkit-mask-position:50% 0}.icon-check{-webkit-mask-position:100% 0}')
})

it('leaves each icon once in the built styles of many sources', () => {
  const shared = ':where(.icon-star,.icon-x){width:1em}'
  const sorted = sortOutIcons(`${shared}.icon-star{--icon:url(data:1)}.icon-x{--icon:url(data:2)}a{b:c}:where(.icon-x){width:1em}.icon-x{--icon:url(data:2)}`)
  expect(sorted).toBe(`${iconStyles(['icon-star', 'icon-x'])}\na{b:c}`)
})
