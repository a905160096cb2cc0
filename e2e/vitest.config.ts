import { availableParallelism } from 'node:os'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('../src', import.meta.url)) } },
  define: { __TEST_HOOKS__: 'true' },
  test: {
    root: fileURLToPath(new URL('.', import.meta.url)),
    include: ['**/*.test.ts'],
    // The files of a worker share its browser and the service's code; each has data of its own.
    isolate: false,
    setupFiles: 'setup.ts',
    // A browser keeps more than one processor busy.
    maxWorkers: Math.ceil(availableParallelism() * 0.75),
    // Nothing is lost by waiting longer on a busy machine: what never comes is still missed.
    testTimeout: 300_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: 60_000 } },
    // At a developer's desk every wobble shows.
    retry: process.env.CI ? 1 : 0,
  },
})
