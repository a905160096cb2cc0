import { ensureBuilt } from './setup/built.mjs'
import { ensureInstalled } from './setup/installed.mjs'
import { root } from './setup/run.mjs'
import { startService } from './setup/service.mjs'
import path from 'node:path'

await ensureInstalled()
await ensureBuilt()
startService({ APP_DIST: path.join(root, 'dist') })
