import vue from '@vitejs/plugin-vue'
import path from 'node:path'
import { runnerImport, type Plugin } from 'vite'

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

/** Puts the first page into the document, so that it is seen before any script runs. */
export function firstPage(): Plugin {
  return {
    name: 'first-page',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler: async (html) => html.replace('<!-- first page -->', await draw()),
    },
  }
}
