/*
 * Sets up the web app's build and its development server. The mode picks the output folder and
 * whether the test hooks are on. In development, requests for the service's paths go on to a local
 * process, so the page needs only one address.
 */
import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'
import { engineFiles } from './tools/engines/engine-files.ts'
import { firstPage } from './tools/first-page/first-page.ts'
import { icons } from './tools/icons/icon-styles.ts'
import { importParts } from './tools/parts/import-parts.ts'
import { partGroups } from './tools/parts/part-groups.ts'

const service = `http://127.0.0.1:${process.env.SERVICE_PORT ?? 8788}`
/**
 * Vite compares the start of the path: `/app/` takes `/app/x` but leaves `/app.js` to Vite itself.
 */
const behind = ['/discover', '/api', '/media', '/ocr', '/ocr2', '/track', '/update', '/app/', '/s/', '/pay/', '/ad/', '/dev/', '/healthz']

/** Loaded when the first board or chart opens. */
const engines = { 'board-engine.js': 'src/board/drawing/engine.ts', 'chart-engine.js': 'src/charts/engine.ts' }

/**
 * Mode `test` gives `dist-test` with the hooks, `production` gives `dist` without them.
 */
export default defineConfig(({ mode }) => ({
  plugins: [vue(), icons(), engineFiles(engines), importParts(), partGroups(import.meta.dirname), firstPage()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  define: { __TEST_HOOKS__: JSON.stringify(mode !== 'production') },
  build: {
    outDir: mode === 'test' ? 'dist-test' : 'dist',
    target: 'es2022',
    chunkSizeWarningLimit: 600,
    license: { fileName: 'licenses.md' },
  },
  server: {
    proxy: {
      // The service gives out addresses on the host that the page was asked from.
      ...Object.fromEntries(behind.map((path) => [path, { target: service, changeOrigin: false }])),
      '/socket.io': { target: service, ws: true },
    },
  },
}))
