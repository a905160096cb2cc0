import vue from '@vitejs/plugin-vue'
import path from 'node:path'
import { runnerImport, type Plugin, type Rolldown } from 'vite'
import { joinIcons } from '../icons/icon-styles.ts'

const root = path.resolve(import.meta.dirname, '../..')

/** The styles are those of the app itself. */
const withoutStyles: Plugin = {
  name: 'without-styles',
  enforce: 'pre',
  resolveId: (id) => (id.endsWith('.css') ? '\0no-styles' : null),
  load: (id) => (id === '\0no-styles' ? '' : null),
}

async function draw(): Promise<string> {
  const { module } = await runnerImport<typeof import('../../src/app/first-page')>(path.join(root, 'src/app/first-page.ts'), {
    root,
    configFile: false,
    plugins: [withoutStyles, vue()],
    resolve: { alias: { '@': path.join(root, 'src') } },
    define: { __TEST_HOOKS__: 'false' },
  })
  return module.drawFirstPage()
}

/** `importPart` knows by the name that they are here. */
function inlineStyles(html: string, bundle: Rolldown.OutputBundle): string {
  return html.replace(/<link rel="stylesheet"[^>]* href="\/(assets\/[^"]+)">/g, (link, name: string) => {
    const file = bundle[name]
    return file?.type === 'asset' ? `<style data-file="/${name}">${joinIcons(String(file.source).trim())}</style>` : link
  })
}

/** The script is fetched and compiled from the beginning; the document runs it when its page has been seen. */
function startWhenSeen(html: string): string {
  const late = html.replace(/<script type="module" crossorigin src="([^"]+)"><\/script>/, '<link rel="modulepreload" crossorigin href="$1">')
  if (late === html) throw new Error('no script to start')
  return late
}

/** Puts the first page and its styles into the document, so that it is seen before anything else has come. */
export function firstPage(): Plugin {
  return {
    name: 'first-page',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler: async (html, { bundle = {} }) => {
        const page = await draw()
        return startWhenSeen(inlineStyles(html, bundle)).replace('<!-- first page -->', () => page)
      },
    },
  }
}
