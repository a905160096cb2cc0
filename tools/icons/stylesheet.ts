import { glyphSvg } from './glyph'
import { fixedClasses, furtherGlyphs } from './icon-classes'

// A mask takes the colour of the text around it, which a background picture cannot.
const shared = `{
  display: inline-block;
  flex: none;
  width: 1em;
  height: 1em;
  vertical-align: -.125em;
  background: currentColor;
  -webkit-mask: var(--icon) center / contain no-repeat;
  mask: var(--icon) center / contain no-repeat;
}`

/** Every glyph with its classes: the fixed ones, and one made from its own name (`icon-star`, filled `icon-star-f`). */
function glyphClasses(): Map<string, string[]> {
  const classes = new Map<string, string[]>()
  for (const [name, glyph] of Object.entries(fixedClasses)) classes.set(glyph, [...(classes.get(glyph) ?? []), name])
  for (const glyph of furtherGlyphs) classes.set(glyph, classes.get(glyph) ?? [])
  for (const [glyph, names] of classes) names.push(`icon-${glyph.replace(' ', '-')}`)
  return classes
}

export function stylesheet(): string {
  const glyphs = [...glyphClasses()]
  const all = ['iconfont', ...glyphs.flatMap(([, names]) => names)]
  const rules = glyphs.map(([glyph, names]) => `${selector(names)} { --icon: url("${dataAddress(glyphSvg(glyph))}") }`)
  return [
    '/* Made by tools/icons: a class alone shows its glyph, in the size and colour of the text. */',
    '/* Most glyphs are from Tabler Icons; their licence is public/static/tabler-icons-license.txt. */',
    `${selector(all)} ${shared}`,
    ...rules,
    '',
  ].join('\n')
}

const selector = (names: string[]) => names.map((name) => `.${name}`).join(', ')

const dataAddress = (svg: string) => `data:image/svg+xml,${svg.replace(/[%#<>]/g, encodeURIComponent)}`
