import { Tickets, type Ticket } from '../common/ticket'
import { seconds } from '../core/clock'

const validFor = 600

interface Facts {
  /** The account that wanted the number and has another one: only it may take it in exchange. */
  conflict?: number
}

/** Proofs of a verified number for the login that follows: nobody binds a number without one. */
export class MobileTickets extends Tickets<Facts> {
  protected readonly kind = 'mobile'

  issue(mobile: string): string {
    return this.add(mobile, { expires_at: seconds(this.core.clock) + validFor })
  }

  noteConflict(id: string, mobile: string, uid: number): void {
    const ticket = this.find(id, mobile)
    if (ticket) this.tickets.put({ ...ticket, conflict: uid })
  }

  /** Takes the ticket, which works once. */
  redeem(id: string, mobile: string): boolean {
    return this.find(id, mobile) !== undefined && this.tickets.remove({ id }) > 0
  }

  /** The same, for the account alone that was in conflict about the number. */
  redeemConflict(id: string, mobile: string, uid: number): boolean {
    const ticket = this.find(id, mobile)
    if (!ticket || ticket.conflict !== uid) return false
    this.tickets.remove({ id })
    return true
  }

  private find(id: string, mobile: string): (Ticket & Facts) | undefined {
    const ticket = this.tickets.get({ id, kind: this.kind, key: mobile })
    return ticket && ticket.expires_at >= seconds(this.core.clock) ? ticket : undefined
  }
}
