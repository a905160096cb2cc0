import path from 'node:path'
import type { Plugin } from 'vite'

/**
 * Builds each drawing engine into `static/libs/`, under an address that the app knows: only so can it ask again
 * for a file that failed to load. The development server answers the same addresses.
 */
export function engineFiles(engines: Record<string, string>): Plugin {
  let serving = false
  return {
    name: 'engine-files',
    config: () => ({ optimizeDeps: { entries: ['index.html', ...Object.values(engines)] } }),
    configResolved({ command }) {
      serving = command === 'serve'
    },
    buildStart() {
      if (serving) return
      for (const [fileName, source] of Object.entries(engines)) {
        this.emitFile({ type: 'chunk', id: path.resolve(source), fileName: `static/libs/${fileName}`, preserveSignature: 'strict' })
      }
    },
    configureServer({ middlewares }) {
      middlewares.use((request, _response, next) => {
        const [address, query] = (request.url ?? '').split('?')
        const source = address.startsWith('/static/libs/') && engines[address.slice('/static/libs/'.length)]
        if (source) request.url = `/${source}${query ? `?${query}` : ''}`
        next()
      })
    },
  }
}
