import { availableParallelism } from 'node:os'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'
import { patience } from './patience.ts'

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('../src', import.meta.url)) } },
  define: { __TEST_HOOKS__: 'true' },
  test: {
    root: fileURLToPath(new URL('.', import.meta.url)),
    include: ['**/*.test.ts'],
    // The files of a worker share its browser and the service's code; each has data of its own.
    isolate: false,
    setupFiles: 'setup.ts',
    globalSetup: '../tools/setup/test-folder.ts',
    // A browser keeps more than one processor busy.
    maxWorkers: Math.ceil(availableParallelism() * 0.75),
    testTimeout: 5 * patience,
    hookTimeout: 5 * patience,
    expect: { poll: { timeout: patience } },
    // At a developer's desk every wobble shows.
    retry: process.env.CI ? 1 : 0,
  },
})
