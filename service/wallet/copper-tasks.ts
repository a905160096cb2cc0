import type { CopperTask } from '@/core/protocol/wallet'
import { dayStart, seconds } from '../core/clock'
import type { Core } from '../core/core'
import { badRequest, refuse } from '../core/refusal'
import type { Table } from '../core/store'
import { cappedText, type Copper } from './copper'

/** What somebody has done in the rated games of a day. */
interface RatedDay {
  uid: number
  /** When it began. */
  day: number
  moves: number
  games: number
  wins: number
  /** The tasks that he was rewarded for. */
  claimed: string[]
}

interface RatedTask {
  /** What is counted for it. */
  key: 'moves' | 'games' | 'wins'
  title: string
  total: number
  reward: number
}

const tasks: readonly RatedTask[] = [
  { key: 'moves', title: '评测对局走 50 步', total: 50, reward: 20 },
  { key: 'games', title: '完成 3 局评测对局', total: 3, reward: 30 },
  { key: 'wins', title: '赢 1 局评测对局', total: 1, reward: 20 },
]

/** Daily tasks that bring copper coins; all are done in rated games. */
export class CopperTasks {
  private readonly core: Core
  private readonly copper: Copper
  private readonly days: Table<RatedDay>

  constructor(core: Core, copper: Copper) {
    this.core = core
    this.copper = copper
    this.days = core.store.table('rated_day')
  }

  /** After each rated game. */
  count(uid: number, moves: number, won: boolean): void {
    const day = this.today(uid)
    this.days.put({ ...day, moves: day.moves + moves, games: day.games + 1, wins: day.wins + Number(won) })
  }

  list(uid: number): CopperTask[] {
    const day = this.today(uid)
    return tasks.map(({ key, title, total, reward }) => ({
      key, type: 'claim', title, total, reward, progress: Math.min(total, day[key]),
      status: day.claimed.includes(key) ? 2 : day[key] >= total ? 1 : 0,
    }))
  }

  /** Answers what it brought, which is less when the day's limit comes first. */
  claim(uid: number, key: string): number {
    const task = tasks.find((one) => one.key === key)
    const day = this.today(uid)
    if (!task) throw badRequest()
    if (day.claimed.includes(key)) throw refuse('今日已领取')
    if (day[task.key] < task.total) throw refuse('任务尚未完成')
    const gain = this.copper.gain(uid, task.reward, `任务：${task.title}`)
    if (gain === 0) throw refuse(cappedText)
    this.days.put({ ...day, claimed: [...day.claimed, key] })
    return gain
  }

  private today(uid: number): RatedDay {
    const day = dayStart(seconds(this.core.clock))
    return this.days.get({ uid, day }) ?? { uid, day, moves: 0, games: 0, wins: 0, claimed: [] }
  }
}
