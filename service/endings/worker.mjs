import { parentPort } from 'node:worker_threads'
import { register } from 'tsx/esm/api'

// Worker threads don't read TypeScript by themselves.
register()
const { work } = await import('./steps.ts')
parentPort.on('message', (order) => parentPort.postMessage(work(order)))
