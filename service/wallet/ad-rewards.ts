/*
 * Turns signed reports of watched videos into copper coins, either by paying the gain of a rated
 * game once more or by paying for the daily video task. `credit` checks the signature before it
 * looks at the content, then chooses the way by `extra`. Both ways leave a row in `ad_reward`,
 * which keeps a reward from being given twice; the rows of the task also give its daily count and
 * the pause between videos. Row and coins must be stored together, so callers run `credit` in one
 * transaction.
 */
import { errnoNoRight } from '@/core/protocol/errno'
import type { CopperTask } from '@/core/protocol/wallet'
import { dayStart, seconds } from '../core/clock'
import type { Core } from '../core/core'
import { badRequest, refuse } from '../core/refusal'
import { isSigned } from '../core/signature'
import type { Table } from '../core/store'
import type { Purse } from '../purse/purse'
import type { Copper } from './copper'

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
  /**
   * Either `double <uid> <chessid>` or `video <transId>`: what must be unique differs with the
   * kind.
   */
  id: string
  uid: number
  kind: 'double' | 'video'
  /**
   * In seconds, like the start of the day that it is compared with.
   */
  at: number
}

interface Parts {
  copper: Copper
  purse: Purse
}

/** `pause`: seconds between two of them. */
const videoTask = { reward: 20, perDay: 5, pause: 300 }

/** Rewards for watched videos. Only the platform's signed word counts, and each is given once. */
export class AdRewards {
  private readonly core: Core
  private readonly parts: Parts
  private readonly rewards: Table<AdReward>

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.rewards = core.store.table('ad_reward')
  }

  credit(report: AdReport): void {
    const { userId, extra, transId, sign } = report
    // The signature covers the three fields in this order with a line break between them, so
    // changing any of them makes it fail.
    if (!isSigned(this.core.settings.adKey, [userId, extra, transId].join('\n'), sign)) throw refuse('签名错误', errnoNoRight)
    const uid = Number(userId)
    // Fifteen digits at most keep the id exact as a number. Without a match, `chessid` stays
    // undefined and the other kinds are tried.
    const [, chessid] = /^double:(\d{1,15})$/.exec(extra) ?? []
    if (chessid) this.doubleGame(uid, Number(chessid))
    else if (extra === 'task:video') this.rewardTask(uid, transId)
    else throw badRequest()
  }

  /** Null where there are no videos. */
  task(uid: number): CopperTask | null {
    const { copper } = this.parts
    if (!copper.info(uid).ad.status) return null
    const { reward, perDay: total } = videoTask
    const { watched: progress, waitSeconds } = this.videosToday(uid)
    // The task also ends when the day's copper limit is used up: after 3 of 5 videos with nothing
    // left to gain, it shows as done with no videos remaining.
    const isDone = progress >= total || copper.leftToday(uid) === 0
    return {
      key: 'video', type: 'video', title: '看视频得铜钱', reward, progress, total, status: isDone ? 2 : 0, remainTimes: isDone ? 0 : total - progress, waitSeconds,
    }
  }

  /** Only rated games bring coins. */
  private doubleGame(uid: number, chessid: number): void {
    const gain = this.parts.purse.gainOfGame(uid, 'copper', chessid)
    // The id names the game and not the report, so a second video for the same game brings
    // nothing. The gain is tested first, so a game without coins leaves no row.
    if (gain > 0 && this.isNew(`double ${uid} ${chessid}`, uid, 'double')) this.parts.copper.gain(uid, gain, '看视频翻倍')
  }

  private rewardTask(uid: number, transId: string): void {
    const { watched, waitSeconds } = this.videosToday(uid)
    // Returns without an error, so the platform is told that all went well although nothing was
    // paid. No row is written, so such a video neither counts nor prolongs the pause.
    if (watched >= videoTask.perDay || waitSeconds > 0) return
    // The same report delivered twice has the same `transId` and pays once.
    if (this.isNew(`video ${transId}`, uid, 'video')) this.parts.copper.gain(uid, videoTask.reward, '看视频')
  }

  private videosToday(uid: number): { watched: number; waitSeconds: number } {
    const now = seconds(this.core.clock)
    // Doubled games are left out, so they use up none of the day's videos. Yesterday's are left
    // out too, so the pause doesn't reach past the start of a day.
    const sql = "select count(*) as watched, max(at) as last from ad_reward where uid = ? and kind = 'video' and at >= ?"
    const { watched, last } = this.core.store.row(sql, uid, dayStart(now)) ?? {}
    // With the last video at 1000 and now at 1100, 200 of the 300 seconds remain. The upper bound
    // matters when the clock was set back and `last` lies ahead. Without any video, `last` is null
    // and there is no wait.
    return { watched: Number(watched), waitSeconds: last ? Math.min(videoTask.pause, Math.max(0, Number(last) + videoTask.pause - now)) : 0 }
  }

  /**
   * Checks and records in one go: true means that the row is now written and the caller has to
   * pay.
   */
  private isNew(id: string, uid: number, kind: AdReward['kind']): boolean {
    if (this.rewards.get({ id })) return false
    this.rewards.put({ id, uid, kind, at: seconds(this.core.clock) })
    return true
  }
}
