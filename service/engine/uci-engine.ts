import { Worker } from 'node:worker_threads'
import { systemClock } from '@/core/clock'
import { withLimit } from '@/core/late'
import type { Engine, Lines, Search } from './search'
import { searchCommands, UciLines } from './uci'

/** Far beyond every limit that a search is given: who is silent so long has crashed. */
const longestSearch = 40_000

const setup = ['uci', 'setoption name UCI_Variant value xiangqi', 'setoption name Threads value 1', 'setoption name Hash value 16', 'isready']

/** A real engine in a thread of its own. */
export class UciEngine implements Engine {
  readonly ready: Promise<void>
  private readonly worker = new Worker(new URL('./worker.cjs', import.meta.url))
  private readonly crash: Promise<never>

  constructor() {
    this.crash = new Promise((_resolve, reject) => {
      this.worker.once('error', reject)
      this.worker.once('exit', () => reject(new Error('the engine has ended')))
    })
    const answer = new Promise<void>((resolve) => {
      this.worker.on('message', (text) => {
        if (text === 'readyok') resolve()
      })
    })
    this.ready = Promise.race([answer, this.crash])
    // Whoever waits or searches hears of it.
    this.crash.catch(() => {})
    this.ready.catch(() => {})
    this.say(setup)
  }

  async search(search: Search): Promise<Lines[]> {
    const lines = new UciLines(search.hear)
    let hear = (_text: string): void => {}
    const end = new Promise<void>((resolve) => {
      hear = (text) => {
        if (lines.read(text)) resolve()
      }
    })
    this.worker.on('message', hear)
    try {
      this.say(searchCommands(search))
      // An engine thinks in real time, whatever the service's clock says.
      await withLimit(Promise.race([end, this.crash]), longestSearch, systemClock, () => new Error('the engine is silent'))
      return lines.complete
    } finally {
      this.worker.off('message', hear)
    }
  }

  stop(): void {
    this.say(['stop'])
  }

  close(): void {
    void this.worker.terminate()
  }

  private say(commands: readonly string[]): void {
    for (const command of commands) this.worker.postMessage(command)
  }
}
