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

function glyphOf(name: string): string {
  return name.slice('icon-'.length).replace(/-f$/, ' f')
}

const addresses = new Map<string, string>()

/** Many sources name the same icons, and drawing one takes long. */
function pictureAddress(glyph: string): string {
  const address = addresses.get(glyph) ?? `data:image/png;base64,${maskPicture(glyphSvg(glyph)).toString('base64')}`
  addresses.set(glyph, address)
  return address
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
