/*
 * Prepares installation, browser and both builds in turn, then runs the benchmarks with the words
 * given.
 */
import { ensureBrowser } from './setup/browser.mjs'
import { ensureBuilt } from './setup/built.mjs'
import { ensureInstalled } from './setup/installed.mjs'
import { run } from './setup/run.mjs'

await ensureInstalled()
await ensureBrowser()
await ensureBuilt()
await ensureBuilt('test')
await run(process.execPath, ['--import', 'tsx', 'tools/bench/main.ts', ...process.argv.slice(2)])
