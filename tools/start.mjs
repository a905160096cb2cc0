import path from 'node:path'
import { ensureBuilt } from './setup/built.mjs'
import { ensureInstalled } from './setup/installed.mjs'
import { keepRunning } from './setup/keep-running.mjs'
import { root } from './setup/run.mjs'

await ensureInstalled()
await ensureBuilt()
// Everybody waits while the memory for new things is cleared. With more of it that is seldom, and most of them are gone by then.
keepRunning(['--max-semi-space-size=64', '--import', 'tsx', 'service/main.ts'], { APP_DIST: path.join(root, 'dist') })
