import { ManualClock } from '@/core/clock'
import type { ResultRecord } from '@/core/protocol/result'
import { capabilities } from '../capabilities'
import type { Connection } from '../core/connections'
import { atomically } from '../core/core'
import type { Random } from '../core/random'
import type { Service } from '../service'
import type { Settings } from '../settings'
import { FakeEngine } from './fake-engine'
import { openInside, type Inside } from './inside'

const tick = 10

/** The same in every run. */
function fixedRandom(): Random {
  let state = 1
  return (bytes) => Uint8Array.from({ length: bytes }, () => {
    state = (state * 48_271) % 2_147_483_647
    return state >> 8
  })
}

/** The whole service in the test's own process and time: a game of minutes takes a moment. */
export class LocalService {
  readonly clock = new ManualClock()
  readonly service: Service
  private readonly inside: Inside

  constructor(settings: Partial<Settings> = {}) {
    const operations = (service: Service) => ({
      socket: Object.assign({}, ...capabilities.map((capability) => capability.operations(service).socket)),
    })
    this.inside = openInside(operations, { clock: this.clock, random: fixedRandom(), engine: () => new FakeEngine(), settings })
    const { service } = this.inside
    for (const { resume } of capabilities) if (resume) atomically(service, () => resume(service))
    this.service = service
  }

  /** The line of a signed-in user's app; it can be cut and come back. */
  connect(uid: number, send: Connection['send']) {
    const { registry, service: { connections } } = this.inside
    const leave = () => connections.leave(connection)
    const connection: Connection = { login: null, address: '', send, close: leave, drop: leave }
    return {
      enter: () => connections.enter(connection, { uid, id: String(uid) }),
      leave,
      ask: async (route: string, body: object): Promise<ResultRecord> =>
        registry.answer(route, { uid, login: connection.login, address: '', connection }, { ...body }),
    }
  }

  /** What follows from a request happens in a turn of its own. */
  async pass(ms: number): Promise<void> {
    for (let left = ms; left > 0; left -= tick) {
      await this.clock.advance(Math.min(tick, left))
      await new Promise((resolve) => setImmediate(resolve))
    }
  }

  close(): void {
    this.service.engines.close()
    this.inside.close()
  }
}
