import { totalEndgameLevels } from '@/rules/endings/endgame-series'
import type { Core } from '../core/core'
import type { Table } from '../core/store'

/** How many levels of the endgame challenge somebody has passed: they are played in order. */
export class EndgameProgress {
  private readonly rows: Table<{ uid: number; passed: number }>

  constructor(core: Core) {
    this.rows = core.store.table('endgame_progress')
  }

  passed(uid: number): number {
    return this.rows.get({ uid })?.passed ?? 0
  }

  /** Only the next level counts; answers how many are passed now. */
  pass(uid: number, level: number): number {
    const passed = this.passed(uid)
    if (level !== passed + 1 || level > totalEndgameLevels) return passed
    this.rows.put({ uid, passed: level })
    return level
  }
}
