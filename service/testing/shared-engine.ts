import type { Engine } from '../engine/search'
import { UciEngine } from '../engine/uci-engine'

/** Those of services that have closed. */
const idle: UciEngine[] = []

/** The embedded engine. It takes seconds to open, so it serves one service of this process after the other. */
export function shareEngine(): Engine {
  const engine = idle.pop() ?? new UciEngine()
  let last: Promise<unknown> = engine.ready
  return {
    ready: engine.ready,
    search: (search) => {
      const lines = engine.search(search)
      last = lines
      return lines
    },
    stop: () => engine.stop(),
    close() {
      engine.stop()
      last.then(() => idle.push(engine), () => engine.close())
    },
  }
}
