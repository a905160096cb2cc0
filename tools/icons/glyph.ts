/*
 * Turns the name of a glyph into SVG, from the project's own drawings or else from the files of
 * the Tabler package. `glyphSvg` wraps what `glyphBody` puts together, and `shapesOf` reads the
 * large lists, each at most once per run, into `drawings`.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import path from 'node:path'
import { ownGlyphs } from './own-glyphs.ts'

const tabler = path.dirname(createRequire(import.meta.url).resolve('@tabler/icons/package.json'))
/**
 * Single quotes matter: `stylesheet` puts the picture between double quotes in `url("…")` and does
 * not escape them.
 */
const stroke = "fill='none' stroke='#000' stroke-width='1.75' stroke-linecap='round' stroke-linejoin='round'"

type Drawings = Record<string, [shape: string, attributes: { d: string }][]>
const drawings: { outline?: Drawings; filled?: Drawings } = {}

/** Read when the first glyph is asked for. */
function shapesOf(name: string, inFilledForm: boolean) {
  const form = inFilledForm ? 'filled' : 'outline'
  const known: Drawings = (drawings[form] ??= JSON.parse(tablerFile(`tabler-nodes-${form}.json`)))
  // Own keys only, so a name like `constructor` is not taken for a glyph.
  return Object.hasOwn(known, name) ? known[name] : null
}

export function isGlyph(glyph: string): boolean {
  const [name = '', form] = glyph.split(' ')
  // Own glyphs go by the whole text, Tabler's by name and form.
  return Object.hasOwn(ownGlyphs, glyph) || shapesOf(name, form === 'f') !== null
}

/** The picture of a glyph such as `star` or, filled, `star f`. */
export function glyphSvg(glyph: string): string {
  // The opening tag is left unfinished here: `glyphBody` adds its attributes and the `>`.
  return `<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 24 24'${glyphBody(glyph)}</svg>`
}

function glyphBody(glyph: string): string {
  const own = ownGlyphs[glyph]
  if (own) return ` ${stroke}>${own}`
  const [name = '', form] = glyph.split(' ')
  // Filled shapes get no attributes, as SVG fills with black by default.
  return `${form === 'f' ? '' : ` ${stroke}`}>${glyphPaths(name, form === 'f')}`
}

/** The lines or areas of a glyph on the grid of 24 units. */
export function glyphPaths(name: string, inFilledForm = false): string {
  const shapes = shapesOf(name, inFilledForm)
  if (!shapes) throw new Error(`There is no glyph ${name}${inFilledForm ? ' in its filled form' : ''}.`)
  return shapes.map(([, { d }]) => `<path d='${d}'/>`).join('')
}

export function tablerFile(name: string): string {
  return readFileSync(path.join(tabler, name), 'utf8')
}
