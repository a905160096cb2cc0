import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Table } from '../core/store'
import { text } from '../wire/input'

interface AttemptRow {
  uid: number
  /** A random text that the app made when its user said yes, and sends until it has an answer. */
  attempt: string
  at: number
  answer: string
}

/** An answer may be lost on its way: who asks again with the same attempt gets the first answer, and nothing moves twice. */
export class Attempts {
  private readonly core: Core
  private readonly rows: Table<AttemptRow>

  constructor(core: Core) {
    this.core = core
    this.rows = core.store.table('attempt')
  }

  /** A refusal is no answer: `run` is asked again then. Without an attempt it runs each time. */
  once(uid: number, attempt: unknown, run: () => string): string {
    const name = text(attempt, 64)
    const known = name && this.rows.get({ uid, attempt: name })
    if (known) return known.answer
    const answer = run()
    if (name) this.rows.put({ uid, attempt: name, at: seconds(this.core.clock), answer })
    return answer
  }
}
