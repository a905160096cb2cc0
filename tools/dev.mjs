/*
 * Starts the service and Vite's page server side by side; both get SERVICE_PORT, the service as
 * its PORT and Vite as an environment variable.
 */
import { ensureInstalled } from './setup/installed.mjs'
import { keepRunning } from './setup/keep-running.mjs'

await ensureInstalled()
const { HOST = '127.0.0.1', PORT = '8787', SERVICE_PORT = '8788' } = process.env
const service = { HOST: '127.0.0.1', PORT: SERVICE_PORT, DEV: '1', QUIET: '1' }
keepRunning(['node_modules/tsx/dist/cli.mjs', 'watch', 'service/main.ts'], service)
keepRunning(['node_modules/vite/bin/vite.js', '--host', HOST, '--port', PORT, '--strictPort'], { SERVICE_PORT })
