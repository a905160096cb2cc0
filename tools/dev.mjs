import { ensureInstalled } from './setup/installed.mjs'
import { run } from './setup/run.mjs'
import { startService } from './setup/service.mjs'

await ensureInstalled()
const { HOST = '127.0.0.1', PORT = '8787', SERVICE_PORT = '8788' } = process.env
startService({ HOST: '127.0.0.1', PORT: SERVICE_PORT, PUBLIC_URL: `http://${HOST}:${PORT}`, DEV: '1', QUIET: '1' }, { watch: true })
await run('node_modules/.bin/vite', ['--host', HOST, '--port', PORT, '--strictPort'], { env: { SERVICE_PORT } })
