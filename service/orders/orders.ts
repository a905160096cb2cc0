import type { MembershipTerm } from '@/core/protocol/shop'
import { minuteText, seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Table } from '../core/store'
import { aiLevel } from './plans'

interface MemberRow {
  uid: number
  /** "ai" is the AI membership; the others have the number of their level. */
  level: string
  since: number
  /** 0 for ever. */
  until: number
}

const day = 86_400

/** The memberships that people hold. */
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
    return this.term(uid, aiLevel)
  }

  term(uid: number, level: number): MembershipTerm | null {
    const row = this.runningRow(uid, level)
    if (!row) return null
    const now = seconds(this.core.clock)
    const use_time = Math.floor((now - row.since) / day) + 1
    if (row.until === 0) return { validity: '永久有效', use_time, remain_time: '永久有效' }
    return { validity: minuteText(row.until).slice(0, 10), use_time, remain_time: `剩余 ${Math.ceil((row.until - now) / day)} 天` }
  }

  isForEver(uid: number, level: number): boolean {
    return this.runningRow(uid, level)?.until === 0
  }

  /** Whether he holds it, or has once. */
  hasHeld(uid: number, level: number): boolean {
    return this.members.get({ uid, level: levelKey(level) }) !== undefined
  }

  /** How many memberships he has that never end, and that end some day. */
  losses(uid: number): { vipForever: number; vipCount: number } {
    const now = seconds(this.core.clock)
    const ends = this.members.find({ uid }).map(({ until }) => until)
    return { vipForever: ends.filter((until) => until === 0).length, vipCount: ends.filter((until) => until > now).length }
  }

  /** So many days more, -1 for ever: they begin where a running membership ends. */
  extend(uid: number, level: number, days: number): void {
    const now = seconds(this.core.clock)
    const { since, until } = this.runningRow(uid, level) ?? { since: now, until: now }
    this.members.put({ uid, level: levelKey(level), since, until: days < 0 || until === 0 ? 0 : until + days * day })
  }

  end(uid: number, level: number): void {
    this.members.remove({ uid, level: levelKey(level) })
  }

  private runningRow(uid: number, level: number): MemberRow | null {
    const row = this.members.get({ uid, level: levelKey(level) })
    return row && (row.until === 0 || row.until > seconds(this.core.clock)) ? row : null
  }
}

function levelKey(level: number): string {
  return level === aiLevel ? 'ai' : String(level)
}
