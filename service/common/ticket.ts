import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { randomToken } from '../core/random'
import type { Table } from '../core/store'

/** A proof that lives for minutes. */
export interface Ticket {
  id: string
  /**
   * "sms": a code was sent to the number `key`. "mobile": somebody has shown that the number `key` is his. "grant": the
   * provider `key` knows who holds it. "scan": what came of the scan `key`.
   */
  kind: 'sms' | 'mobile' | 'grant' | 'scan'
  key: string
  /** Unix seconds. */
  expires_at: number
  tries: number
}

/** The tickets of one kind, with what only they hold. */
export abstract class Tickets<Facts extends object = object> {
  protected abstract readonly kind: Ticket['kind']
  protected readonly core: Core
  protected readonly tickets: Table<Ticket & Facts>

  constructor(core: Core) {
    this.core = core
    this.tickets = core.store.table('ticket')
  }

  /** Answers the new ticket's id. Those that ended before `keptSince` go. */
  protected add(key: string, facts: Facts & Pick<Ticket, 'expires_at'>, keptSince = seconds(this.core.clock)): string {
    const { kind } = this
    const id = randomToken(this.core.random)
    this.core.store.write('delete from ticket where kind = ? and expires_at < ?', kind, keptSince)
    this.tickets.put({ id, kind, key, tries: 0, ...facts })
    return id
  }
}
