import { parentPort } from 'node:worker_threads'
import { register } from 'tsx/esm/api'

// Worker threads don't read TypeScript by themselves.
register()
const { readPhoto } = await import('./read-photo.ts')
parentPort.postMessage('ready')
parentPort.on('message', ({ photo, corners }) => parentPort.postMessage(readPhoto(photo, corners)))
