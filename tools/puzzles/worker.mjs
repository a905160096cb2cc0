/*
 * Answers each job with the result of the given module's `run`; tsx is registered first so that
 * the import can load TypeScript.
 */
import { parentPort, workerData } from 'node:worker_threads'
import { register } from 'tsx/esm/api'

register()
const { run } = await import(workerData.module)
parentPort.on('message', (job) => parentPort.postMessage(run(job)))
