import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('../src', import.meta.url)) } },
  define: { __TEST_HOOKS__: 'true' },
  test: {
    root: fileURLToPath(new URL('.', import.meta.url)),
    include: ['**/*.test.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // What a page does at once takes longer on a busy machine.
    expect: { poll: { timeout: 5_000 } },
    maxWorkers: 4,
    // A machine that is busy elsewhere gets a second try; at a developer's desk every wobble shows.
    retry: process.env.CI ? 1 : 0,
  },
})
