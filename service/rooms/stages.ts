import type { LevelProgress } from '@/core/protocol/room'
import type { Accounts } from '../accounts/accounts'
import type { Core } from '../core/core'
import { levelRows } from '../engine/levels'
import { refuse } from '../core/refusal'
import { sideOfChair, type Chair } from './chair'

const stages = 30

/** The levels that are played one after the other: each stands open when the one before it was won with either colour. */
export class Stages {
  private readonly core: Core
  private readonly accounts: Accounts

  constructor(core: Core, accounts: Accounts) {
    this.core = core
    this.accounts = accounts
  }

  /** The colour with which the user plays the level next. */
  chairFor(uid: number, stage: number): Chair {
    const account = this.accounts.get(uid)
    if (stage > Math.min(account.stage, stages)) throw refuse(`请先通过第 ${stage - 1} 关`)
    return stage === account.stage && account.stageWins?.red ? 1 : 0
  }

  /** Answers the level to play next, -1 after the last. */
  finish(uid: number, stage: number, chair: Chair, isWon: boolean): number {
    const account = this.accounts.get(uid)
    if (stage === account.stage && isWon) {
      const wins = { ...account.stageWins, [sideOfChair(chair)]: true }
      const isPassed = wins.red && wins.black
      this.accounts.change(uid, isPassed ? { stage: stage + 1, stageWins: undefined } : { stageWins: wins })
      return isPassed ? nextAfter(stage) : stage
    }
    return stage === account.stage ? stage : nextAfter(stage)
  }

  progress(uid: number): LevelProgress {
    const rows = this.core.store.rows("select json_extract(doc, '$.stage') as stage, count(*) as people from account group by stage")
    const passed = (stage: number): number => rows.reduce((sum, row) => sum + (Number(row.stage) > stage ? Number(row.people) : 0), 0)
    const list = Array.from({ length: stages }, (_, index) => ({ num: index + 1, successsum: passed(index + 1) }))
    const wins = this.accounts.find(uid)?.stageWins
    const won = wins?.red ? 'red' : wins?.black ? 'black' : undefined
    return { list, tongguan: passed(stages), won }
  }

  /** Whether the user still has to win a first level. */
  isNewcomer(uid: number): boolean {
    const { stage, stageWins } = this.accounts.get(uid)
    return stage === 1 && !stageWins
  }
}

function nextAfter(stage: number): number {
  return stage < stages ? stage + 1 : -1
}

/** Where the level stands among those of the engine, from 1 on: a share of the moves is played at the next one. */
export function engineLevelOf(stage: number): number {
  return 1 + ((levelRows.length - 1) * (stage - 1)) / (stages - 1)
}
