import type { MembershipTerm } from '@/core/protocol/rows'
import { minuteText, seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Table } from '../core/store'

interface MemberRow {
  uid: number
  /** "ai" is the AI membership. */
  level: string
  since: number
  /** 0 for ever. */
  until: number
}

const day = 86_400

/** What people have bought. */
export class Orders {
  private readonly core: Core
  private readonly members: Table<MemberRow>

  constructor(core: Core) {
    this.core = core
    this.members = core.store.table('member')
  }

  /** The one place that tells who is a member. */
  membership(uid: number): { ai: boolean } {
    return { ai: this.aiTerm(uid) !== null }
  }

  /** How long his AI membership has run and will run, as he reads it; null without one. */
  aiTerm(uid: number): MembershipTerm | null {
    const row = this.members.get({ uid, level: 'ai' })
    const now = seconds(this.core.clock)
    if (!row || (row.until !== 0 && row.until <= now)) return null
    const use_time = Math.floor((now - row.since) / day) + 1
    if (row.until === 0) return { validity: '永久有效', use_time, remain_time: '永久有效' }
    return { validity: minuteText(row.until).slice(0, 10), use_time, remain_time: `剩余 ${Math.ceil((row.until - now) / day)} 天` }
  }

  /** How many memberships he has that never end, and that end some day. */
  running(uid: number): { forever: number; limited: number } {
    const now = seconds(this.core.clock)
    const ends = this.members.find({ uid }).map(({ until }) => until)
    return { forever: ends.filter((until) => until === 0).length, limited: ends.filter((until) => until > now).length }
  }

  /** From now on for so many days, 0 for ever. */
  giveAiMembership(uid: number, days: number): void {
    const since = seconds(this.core.clock)
    this.members.put({ uid, level: 'ai', since, until: days && since + days * day })
  }

  endAiMembership(uid: number): void {
    this.members.remove({ uid, level: 'ai' })
  }
}
