import { createHmac, timingSafeEqual } from 'node:crypto'
import { errnoNoRight } from '@/core/protocol/errno'
import { dayStart, seconds } from '../core/clock'
import type { Core } from '../core/core'
import { badRequest, refuse } from '../core/refusal'
import type { Table } from '../core/store'
import type { Purse } from '../purse/purse'

/** What the ad platform reports when somebody has watched a video to its end. */
export interface AdReport {
  userId: string
  /** What he watched it for. */
  extra: string
  /** The platform's own number for it. */
  transId: string
  sign: string
}

interface AdReward {
  id: string
  uid: number
  kind: 'double' | 'video'
  at: number
}

/** The video task of the purse. */
const videoTask = { reward: 20, perDay: 5 }

/** Rewards for watched videos. Only the platform's signed word counts, and each is given once. */
export class AdRewards {
  private readonly core: Core
  private readonly purse: Purse
  private readonly rewards: Table<AdReward>

  constructor(core: Core, purse: Purse) {
    this.core = core
    this.purse = purse
    this.rewards = core.store.table('ad_reward')
  }

  credit(report: AdReport): void {
    if (!this.isSigned(report)) throw refuse('签名错误', errnoNoRight)
    const uid = Number(report.userId)
    const [, chessid] = /^double:(\d{1,15})$/.exec(report.extra) ?? []
    if (chessid) this.doubleGame(uid, Number(chessid))
    else if (report.extra === 'task:video') this.rewardTask(uid, report.transId)
    else throw badRequest()
  }

  signOf({ userId, extra, transId }: Omit<AdReport, 'sign'>): string {
    return createHmac('sha256', this.core.settings.adKey).update([userId, extra, transId].join('\n')).digest('hex')
  }

  private isSigned(report: AdReport): boolean {
    const expected = Buffer.from(this.signOf(report))
    const given = Buffer.from(report.sign)
    return this.core.settings.adKey !== '' && given.length === expected.length && timingSafeEqual(given, expected)
  }

  /** Only rated games bring coins. */
  private doubleGame(uid: number, chessid: number): void {
    const gain = this.purse.gainOfGame(uid, 'copper', chessid)
    if (gain > 0 && this.isNew(`double ${uid} ${chessid}`, uid, 'double')) this.purse.add(uid, 'copper', gain, '看视频翻倍')
  }

  private rewardTask(uid: number, transId: string): void {
    const sql = "select count(*) as n from ad_reward where uid = ? and kind = 'video' and at >= ?"
    const today = Number(this.core.store.row(sql, uid, dayStart(seconds(this.core.clock)))?.n)
    if (today < videoTask.perDay && this.isNew(`video ${transId}`, uid, 'video')) this.purse.add(uid, 'copper', videoTask.reward, '看视频')
  }

  private isNew(id: string, uid: number, kind: AdReward['kind']): boolean {
    if (this.rewards.get({ id })) return false
    this.rewards.put({ id, uid, kind, at: seconds(this.core.clock) })
    return true
  }
}
