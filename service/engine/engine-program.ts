import { spawn } from 'node:child_process'
import { constants, setPriority } from 'node:os'
import { createInterface } from 'node:readline'
import { Worker } from 'node:worker_threads'

/** Lines of text go in and out. */
export interface EngineProgram {
  say(line: string): void
  /** The answer ends it. */
  hear(listener: (line: string) => void): () => void
  /** Rejects when the program has ended, whatever the reason. */
  readonly crash: Promise<never>
  close(): void
}

/** The engine that comes with the service, in a thread of its own. */
export function embeddedProgram(): EngineProgram {
  const worker = new Worker(new URL('./worker.cjs', import.meta.url))
  const crash = new Promise<never>((_resolve, reject) => {
    worker.once('error', reject)
    worker.once('exit', () => reject(new Error('the engine has ended')))
  })
  crash.catch(() => {})
  return {
    crash,
    say: (line) => worker.postMessage(line),
    hear(listener) {
      worker.on('message', listener)
      return () => worker.off('message', listener)
    },
    close: () => void worker.terminate(),
  }
}

/** An engine of this machine. */
export function nativeProgram(file: string): EngineProgram {
  const child = spawn(file, { stdio: ['pipe', 'pipe', 'ignore'] })
  // Whoever plays doesn't wait for those who think.
  if (child.pid !== undefined) setPriority(child.pid, constants.priority.PRIORITY_BELOW_NORMAL)
  const lines = createInterface({ input: child.stdout })
  const crash = new Promise<never>((_resolve, reject) => {
    child.once('error', reject)
    child.once('exit', () => reject(new Error(`${file} has ended`)))
  })
  crash.catch(() => {})
  // What it was told last may not arrive any more; `crash` says why.
  child.stdin.on('error', () => {})
  return {
    crash,
    say: (line) => void child.stdin.write(`${line}\n`),
    hear(listener) {
      lines.on('line', listener)
      return () => lines.off('line', listener)
    },
    // One that hangs hears nothing else.
    close: () => void child.kill('SIGKILL'),
  }
}
