import type { ScanAnswer } from '@/core/protocol/accounts'
import { Tickets } from '../common/ticket'
import { seconds } from '../core/clock'

const validFor = 300

/** What became of the scans that apps wait for, each under the key that only its app knows; null: the user refused. */
export class Scans extends Tickets<{ answer: ScanAnswer | null }> {
  protected readonly kind = 'scan'

  finish(key: string, answer: ScanAnswer | null): void {
    this.tickets.remove({ kind: this.kind, key })
    this.add(key, { expires_at: seconds(this.core.clock) + validFor, answer })
  }

  /** `undefined` while nothing has come. An answer may get lost on its way, so it can be asked for again. */
  answer(key: string): ScanAnswer | null | undefined {
    return this.tickets.get({ kind: this.kind, key })?.answer
  }
}
