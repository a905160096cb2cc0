import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  plugins: [vue()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  define: { __TEST_HOOKS__: 'true' },
  test: {
    globalSetup: 'tools/setup/test-folder.ts',
    // Nothing is lost by waiting longer on a busy machine: what never comes is still missed.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 60_000 } },
    // At a developer's desk every wobble shows.
    retry: process.env.CI ? 1 : 0,
    projects: [
      { extends: true, test: { name: 'app', include: ['src/**/*.test.ts'] } },
      // Reading the whole service takes longer than most of its tests: the files of a worker do it once.
      { extends: true, test: { name: 'service', include: ['service/**/*.test.ts', 'tools/**/*.test.ts'], isolate: false } },
    ],
  },
})
