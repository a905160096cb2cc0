import path from 'node:path'
import { ensureBuilt } from './setup/built.mjs'
import { ensureInstalled } from './setup/installed.mjs'
import { keepRunning } from './setup/keep-running.mjs'
import { root } from './setup/run.mjs'

await ensureInstalled()
await ensureBuilt()
keepRunning(['--import', 'tsx', 'service/main.ts'], { APP_DIST: path.join(root, 'dist') })
