import type { Engine, Search } from '../engine/search'
import { UciEngine } from '../engine/uci-engine'

/** Those of services that have closed. */
const idle: UciEngine[] = []

/** What an engine looks at in a millisecond on an idle machine. */
const pace = 100

/** The same thoughts on a busy machine, however long they take there. */
function unhurried(search: Search): Search {
  const { movetime, nodes = Infinity } = search
  return movetime === undefined ? search : { ...search, nodes: Math.min(nodes, pace * movetime), movetime: 20 * movetime }
}

/** The embedded engine. It takes seconds to open, so it serves one service of this process after the other. */
export function shareEngine(): Engine {
  const engine = idle.pop() ?? new UciEngine()
  let last: Promise<unknown> = engine.ready
  return {
    ready: engine.ready,
    search: (search) => {
      const lines = engine.search(unhurried(search))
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
