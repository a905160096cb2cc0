import path from 'node:path'
import type { Plugin, Rolldown } from 'vite'

const file = path.resolve(import.meta.dirname, '../../src/kit/parts.ts')

/** What the build tool calls for each `import()`; the second one where only a function is needed of a module. */
const helper = `
import { importPart } from ${JSON.stringify(file)}
export const __vitePreload = importPart
export const __vitePreloadThunk = (run, files) => importPart(run, files).then((thunk) => thunk?.())
`

/** The files of the built app in `assets/`, those of the tabs first. */
function listParts(bundle: Rolldown.OutputBundle): string[] {
  const parts = new Set<string>()
  const add = (name: string): void => {
    const file = bundle[name]
    if (!file || parts.has(name)) return
    parts.add(name)
    if (file.type !== 'chunk') return
    for (const other of [...file.imports, ...(file.viteMetadata?.importedCss ?? [])]) add(other)
  }
  const chunks = Object.values(bundle).flatMap((file) => (file.type === 'chunk' ? [file] : []))
  const isTab = ({ facadeModuleId }: Rolldown.OutputChunk): boolean => facadeModuleId?.includes('/pages/tabs/') === true
  for (const { fileName } of [...chunks.filter(isTab), ...chunks]) add(fileName)
  return [...parts].filter((name) => name.startsWith('assets/'))
}

/**
 * Every `import()` of the built app goes through `importPart`, in place of the build tool's own preloading. `parts.json`
 * names what can be fetched ahead.
 */
export function importParts(): Plugin {
  return {
    name: 'import-parts',
    apply: 'build',
    enforce: 'pre',
    load: (id) => (id === '\0vite/preload-helper.js' ? helper : null),
    generateBundle(_options, bundle) {
      this.emitFile({ type: 'asset', fileName: 'parts.json', source: JSON.stringify(listParts(bundle)) })
    },
  }
}
