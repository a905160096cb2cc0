import path from 'node:path'
import type { Plugin, Rolldown } from 'vite'
import { sortOutIcons } from '../icons/icon-styles.ts'

const file = path.resolve(import.meta.dirname, '../../src/kit/parts.ts')

/** What the build tool calls for each `import()`; the second one where only a function is needed of a module. */
const helper = `
import { importPart } from ${JSON.stringify(file)}
export const __vitePreload = importPart
export const __vitePreloadThunk = (run, files) => importPart(run, files).then((thunk) => thunk?.())
`

/** Where most ways from the first page lead. */
const firstAreas = ['tabs', 'analyse', 'play', 'practice', 'manual']

/** What comes after the first page, each file after those that it needs: the pages, and then what they open. */
function listParts(bundle: Rolldown.OutputBundle): string[] {
  const seen = new Set<string>()
  const parts = new Set<string>()
  const add = (name: string): void => {
    const file = bundle[name]
    if (!file || seen.has(name)) return
    seen.add(name)
    if (file.type === 'chunk') for (const other of [...file.imports, ...(file.viteMetadata?.importedCss ?? [])]) add(other)
    parts.add(name)
  }
  const chunks = Object.values(bundle).flatMap((file) => (file.type === 'chunk' ? [file] : []))
  const pagesOf = (area: string): Rolldown.OutputChunk[] => {
    const page = new RegExp(`/pages/${area}/[^/]+\\.vue`)
    return chunks.filter(({ facadeModuleId }) => facadeModuleId && page.test(facadeModuleId))
  }
  for (const { fileName } of chunks.filter(({ isEntry }) => isEntry)) add(fileName)
  const first = parts.size
  for (const { fileName } of firstAreas.flatMap(pagesOf)) add(fileName)
  // It grows meanwhile.
  for (const name of parts) {
    const file = bundle[name]
    if (file?.type === 'chunk') for (const other of file.dynamicImports) add(other)
  }
  return [...parts].slice(first).filter((name) => name.startsWith('assets/'))
}

/** Those of all pages, in the order in which pages bring them. */
function joinStyles(names: readonly string[], bundle: Rolldown.OutputBundle): string {
  return sortOutIcons(names.map((name) => {
    const file = bundle[name]
    return file?.type === 'asset' ? String(file.source).trim() : ''
  }).join('\n'))
}

/**
 * Every `import()` of the built app goes through `importPart`, in place of the build tool's own preloading. `parts.json`
 * names what can be brought ahead: the scripts, and one file with all styles.
 */
export function importParts(): Plugin {
  return {
    name: 'import-parts',
    apply: 'build',
    enforce: 'pre',
    load: (id) => (id === '\0vite/preload-helper.js' ? helper : null),
    generateBundle(_options, bundle) {
      const parts = listParts(bundle)
      const isStyles = (name: string): boolean => name.endsWith('.css')
      const styles = this.emitFile({ type: 'asset', name: 'pages.css', source: joinStyles(parts.filter(isStyles), bundle) })
      const all = [this.getFileName(styles), ...parts.filter((name) => !isStyles(name))]
      this.emitFile({ type: 'asset', fileName: 'parts.json', source: JSON.stringify(all) })
    },
  }
}
