import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { randomToken } from '../core/random'
import type { Table } from '../core/store'
import type { Ticket } from './ticket'

interface MobileTicket extends Ticket {
  /** The account that wanted the number and has another one: only it may take it in exchange. */
  conflict?: number
}

const validFor = 600

/** Proofs of a verified number for the login that follows: nobody binds a number without one. */
export class MobileTickets {
  private readonly core: Core
  private readonly tickets: Table<MobileTicket>

  constructor(core: Core) {
    this.core = core
    this.tickets = core.store.table('ticket')
  }

  issue(mobile: string): string {
    const { clock, random, store } = this.core
    const now = seconds(clock)
    store.write("delete from ticket where kind = 'mobile' and expires_at < ?", now)
    const id = randomToken(random)
    this.tickets.put({ id, kind: 'mobile', key: mobile, expires_at: now + validFor, tries: 0 })
    return id
  }

  noteConflict(id: string, mobile: string, uid: number): void {
    const ticket = this.find(id, mobile)
    if (ticket) this.tickets.put({ ...ticket, conflict: uid })
  }

  /** Takes the ticket, which works once. */
  redeemConflict(id: string, mobile: string, uid: number): boolean {
    const ticket = this.find(id, mobile)
    if (!ticket || ticket.conflict !== uid) return false
    this.tickets.remove({ id })
    return true
  }

  private find(id: string, mobile: string): MobileTicket | undefined {
    const ticket = this.tickets.get({ id, kind: 'mobile', key: mobile })
    return ticket && ticket.expires_at >= seconds(this.core.clock) ? ticket : undefined
  }
}
