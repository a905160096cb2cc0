import type { Plugin } from 'vite'
import { glyphSvg, isGlyph, tablerFile } from './glyph.ts'
import { maskPicture } from './mask-picture.ts'

// A mask takes the colour of the text around it, which a background picture cannot. Every other rule is stronger.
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

/**
 * The icons whose classes stand in this source: `icon-star`, filled `icon-star-f`. Whoever puts a class together from
 * parts would get none, and hears of it here.
 */
export function iconClasses(source: string): string[] {
  if (/(?<![\w-])icon-(\$\{|['"`] *\+)/.test(source)) throw new Error('Write the classes of icons out: icon-star, not icon-${name}.')
  const classes = [...new Set(source.match(/(?<![\w-])icon-[\w-]+/g))].sort()
  const unknown = classes.find((name) => !isGlyph(glyphOf(name)))
  if (unknown) throw new Error(`There is no icon ${unknown}. The names are those of @tabler/icons and of own-glyphs.ts.`)
  return classes
}

export function iconStyles(classes: readonly string[]): string {
  const rules = classes.map((name) => `.${name} { --icon: url("${pictureAddress(glyphOf(name))}") }`)
  return [`:where(${classes.map((name) => `.${name}`).join(', ')}) ${shared}`, ...rules].join('\n')
}

/**
 * Built styles with all their icons in one picture: the browser takes longer to ask for one than to draw it. What another
 * page says of the same icons is weaker.
 */
export function joinIcons(css: string): string {
  const classes = new Set<string>()
  const others = css.replace(/\.(icon-[\w-]+)\{--icon:url\([^)]*\)\}/g, (_, name: string) => {
    classes.add(name)
    return ''
  })
  if (classes.size < 2) return css
  const names = [...classes]
  const glyphs = names.map((name, index) => glyphSvg(glyphOf(name)).replace('<svg ', `<svg x='${24 * index}' width='24' height='24' `))
  const sheet = maskPicture(`<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 ${24 * names.length} 24'>${glyphs.join('')}</svg>`)
  const places = names.map((name, index) => `.${name}{-webkit-mask-position:${+((100 * index) / (names.length - 1)).toFixed(4)}% 0}`)
  return `${others}.${names.join(',.')}{-webkit-mask-image:url(${address(sheet)});-webkit-mask-size:auto 100%;-webkit-mask-repeat:no-repeat}${places.join('')}`
}

/** Built styles of many sources, each icon once. */
export function sortOutIcons(css: string): string {
  const classes = new Set<string>()
  const others = css.replace(/:where\((?:\.icon-[\w-]+,?)+\)\{[^}]*\}|\.(icon-[\w-]+)\{--icon:url\([^)]*\)\}/g, (_, name?: string) => {
    if (name) classes.add(name)
    return ''
  })
  return classes.size > 0 ? `${iconStyles([...classes])}\n${others}` : css
}

const address = (picture: Buffer): string => `data:image/png;base64,${picture.toString('base64')}`

function glyphOf(name: string): string {
  return name.slice('icon-'.length).replace(/-f$/, ' f')
}

const addresses = new Map<string, string>()

/** Many sources name the same icons, and drawing one takes long. */
function pictureAddress(glyph: string): string {
  const known = addresses.get(glyph) ?? address(maskPicture(glyphSvg(glyph)))
  addresses.set(glyph, known)
  return known
}

const prefix = '/@icons/'

/** Each source brings the icons that it names: a class is all that one writes. */
export function icons(): Plugin {
  return {
    name: 'icons',
    transform(code, id) {
      const file = /\/src\/([^?]+\.(?:vue|ts))(?:$|\?vue&type=(?:script|template))/.exec(id)?.[1]
      const classes = file ? iconClasses(code) : []
      if (classes.length === 0) return null
      return { code: `${code}\nimport ${JSON.stringify(`${prefix}${file}/${classes.join(',')}.css`)}`, map: null }
    },
    resolveId: (id) => (id.startsWith(prefix) ? id : null),
    load: (id) => (id.startsWith(prefix) ? iconStyles(id.slice(id.lastIndexOf('/') + 1, -'.css'.length).split(',')) : null),
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: 'static/tabler-icons-license.txt', source: tablerFile('LICENSE') })
    },
  }
}
