import { Worker } from 'node:worker_threads'

interface SpreadOptions<Job, Result> {
  /** File URL of a module whose function `run` turns a job into its result. */
  module: string
  workers: number
  /** The next job, null when there are no more. */
  next(): Job | null
  done(result: Result, job: Job): void
}

/** Runs jobs on several cores until none is left. */
export async function spread<Job, Result>({ module, workers, next, done }: SpreadOptions<Job, Result>): Promise<void> {
  await Promise.all(Array.from({ length: workers }, () => new Promise<void>((resolve, reject) => {
    const worker = new Worker(new URL('./worker.mjs', import.meta.url), { workerData: { module } })
    let job = next()
    const send = () => {
      if (job === null) void worker.terminate().then(() => resolve())
      else worker.postMessage(job)
    }
    worker.on('message', (result: Result) => {
      if (job !== null) done(result, job)
      job = next()
      send()
    })
    worker.on('error', reject)
    send()
  })))
}
